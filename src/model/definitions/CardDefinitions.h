#pragma once

#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "base/Types.h"
#include "model/cards/ValueCardData.h"
#include "model/Cast.h"

// What a level document says of its cards: where each lies, what lies on it, and which kind of card it is.
// The board turns each definition into a live card. Spellings are those of the documents.
namespace Quorvel {

// Of cards and their definitions alike. Classes cover ranges of it: keep subclasses beside their base.
enum class CardKind : std::uint8_t {
  Unassigned,
  Value,
  Stepping,
  UpDown,
  Swapping,
  Wild,
  Wind,
  Bomb,
  MagicDie,
  StockModifier,
  ClearCards,
  Gold,
  Seed,
  Vase,
  DefreezeGroup,
  Bear,
  Honey,
  Defreeze,
  Lock,
  Key,
  Constraint,
  CardDeck
};

// Which cards a value card may be matched with. Level documents hold single members only.
enum class MatchingRestriction { None = 0, SameColor = 1, RedColor = 2, BlackColor = 4, All = -1 };
constexpr bool Has(MatchingRestriction set, MatchingRestriction flag) {
  return (static_cast<int>(set) & static_cast<int>(flag)) == static_cast<int>(flag);
}
enum class SteppingType { Suit, Number };
enum class UpDownChangeType { Up, Down };
enum class MagicDieRollResult { Gold, Plus1, Plus2, Plus3, Minus1 };
enum class ClearCardsType { MagicWand, SuitClearer };
enum class SeedColors { Blue, Cyan, Pink, Red, Yellow };
enum class CompletionOrder { Any, Sorted };  // of a lock's filters

struct CardDefinition;

// Copies are deep: a level plays on definitions of its own.
struct CardDefinitionList : std::vector<std::shared_ptr<CardDefinition>> {
  using vector::vector;
  CardDefinitionList(const CardDefinitionList& other);
  CardDefinitionList(CardDefinitionList&&) noexcept = default;
  CardDefinitionList& operator=(CardDefinitionList other) noexcept {
    swap(other);
    return *this;
  }
};
template <>
struct ValueTraits<CardDefinitionList> : ValueTraits<std::vector<std::shared_ptr<CardDefinition>>> {};

struct CardDefinition {
  struct ViewData {
    double PosX = 0, PosY = 0;  // the centre, in board units
    int DrawingOrder = 0;       // higher ones lie on top
    double Rotation = 0;        // degrees
    friend bool operator==(const ViewData&, const ViewData&) = default;
  };
  enum class CurtainType {
    None = 0,
    SingleAnyColor = 4,
    SingleRedColor,
    SingleBlackColor,
    SuitClubs,
    SuitDiamonds,
    SuitHearts,
    SuitSpades
  };

  virtual ~CardDefinition() = default;
  virtual std::shared_ptr<CardDefinition> Clone() const = 0;

  CardKind Kind = CardKind::Unassigned;
  bool IsOptional = false;                 // need not be cleared
  int Id = 0;                              // unique within its board
  std::vector<int> BlockingMyselfCardIds;  // what lies on this card
  std::vector<int> SpecialCoveredIds;      // further covers, such as the wind card of a cloud
  std::optional<int> IceId;                // melted by the defreeze card that names it
  std::optional<int> IceStrength;          // layers; one when only the id is given
  std::optional<int> IceGroupId;           // frozen while a defreeze-group card of the group is on the board
  std::optional<int> FlameStrength;        // 1 flame, 2 burning; the live card keeps its flame here
  bool IsFrontSideAlways = false;
  bool IsMovingCard = false;  // moves between the positions of markedCardDefinations
  int MovingCardGgroupId = 0;
  int MovingCardDefaultIndex = 0;
  bool IsMovingCardMark = false;  // only marks a position, and is taken out of the board that is played
  ViewData View;
  CurtainType Curtain = CurtainType::None;
  CardDefinitionList markedCardDefinations;

  // Both lists of covers, each id once; empty when nothing covers the card.
  std::vector<int> GetBlockingMyselfCardIds() const;
  void CopyMovindDefinationValuesFrom(const CardDefinition& oldDefinition) { View = oldDefinition.View; }
};

// Gives a definition class its kinds and its copy.
template <class Self, class Base, CardKind kind, CardKind last = kind>
struct DefinitionOf : Base {
  static constexpr CardKind First = kind, Last = last;
  DefinitionOf() { this->Kind = kind; }
  std::shared_ptr<CardDefinition> Clone() const override {
    return std::make_shared<Self>(static_cast<const Self&>(*this));
  }
};

// A card without a face, which is dealt when it is shown.
struct UnassignedCardDefinition
    : DefinitionOf<UnassignedCardDefinition, CardDefinition, CardKind::Unassigned> {};

struct DestroyerCardDefinition : CardDefinition {  // only its subclasses appear in documents
  static constexpr CardKind First = CardKind::Value, Last = CardKind::Wild;
  int DestroyAmount = 0;  // value changes until the card takes a card off the stock; 0 for never
};

// With a suit and a number fixed it becomes a card with that face, else one that is dealt.
struct ValueCardDefinition
    : DefinitionOf<ValueCardDefinition, DestroyerCardDefinition, CardKind::Value, CardKind::Swapping> {
  enum class ChainType {
    None,
    SingleSameValue,  // a rope: one matching card
    SingleSameColor,  // this and those below: a lock of colours
    DoubleSameValue,  // a rope: two matching cards
    SingleAnyColor,
    SingleRedColor,
    SingleBlackColor
  };
  std::optional<FixedCardValues> FixedValues;
  MatchingRestriction MatchingRestrictions = MatchingRestriction::None;
  ChainType Chain = ChainType::None;
};
struct SteppingValueCardDefinition
    : DefinitionOf<SteppingValueCardDefinition, ValueCardDefinition, CardKind::Stepping> {
  std::map<SteppingType, int> StepDefinitions;
};
struct UpDownValueCardDefination
    : DefinitionOf<UpDownValueCardDefination, ValueCardDefinition, CardKind::UpDown> {
  UpDownChangeType changeType = UpDownChangeType::Up;
};
struct SwappingValueCardDefinition
    : DefinitionOf<SwappingValueCardDefinition, ValueCardDefinition, CardKind::Swapping> {
  std::optional<ValueCardData> OtherValueData;  // never in documents: made of the fixed values, or dealt
  std::optional<FixedCardValues> OtherFixedValues;
  bool SuitOnly = false;
};

struct WildCardDefinition : DefinitionOf<WildCardDefinition, DestroyerCardDefinition, CardKind::Wild> {
  std::optional<ValueCardDataFilter> Filter;
  bool HasGoldRim = false;

  bool IsColoredWildCard() const { return Filter && Filter->ColorFilter && !Filter->SuitFilter; }
  bool IsSuitOnlyCard() const { return Filter && Filter->SuitFilter; }
  bool IsGoldWildCard() const { return !IsColoredWildCard() && !IsSuitOnlyCard(); }
};

struct SpecialCardDefinition : CardDefinition {
  static constexpr CardKind First = CardKind::Wind, Last = CardKind::Honey;
};
struct WindCardDefinition : DefinitionOf<WindCardDefinition, SpecialCardDefinition, CardKind::Wind> {
  struct CloudDefinition {
    struct CloudViewData {
      double PosX = 0, PosY = 0;
      double ScaleX = 0, ScaleY = 0;
    };
    int WindCardId = 0;  // the card that blows this cloud away
    CloudViewData View;
  };
};
struct BombCardDefinition : DefinitionOf<BombCardDefinition, SpecialCardDefinition, CardKind::Bomb> {};
struct MagicDieCardDefinition
    : DefinitionOf<MagicDieCardDefinition, SpecialCardDefinition, CardKind::MagicDie> {
  std::optional<MagicDieRollResult> RollResult;  // dealt when absent, and kept here
};
struct StockModifierCardDefinition
    : DefinitionOf<StockModifierCardDefinition, SpecialCardDefinition, CardKind::StockModifier> {
  int StockChangeAmount = 0;  // cards added to the stock, or removed when below 0
};
struct ClearCardsCardDefinition
    : DefinitionOf<ClearCardsCardDefinition, SpecialCardDefinition, CardKind::ClearCards> {
  std::optional<ValueCardDataFilter> Filter;  // a suit clearer without a suit is dealt one
  ClearCardsType Type = ClearCardsType::MagicWand;
};
struct GoldCardDefinition : DefinitionOf<GoldCardDefinition, SpecialCardDefinition, CardKind::Gold> {
  int Amount = 0;
};
struct SeedCardDefinition : DefinitionOf<SeedCardDefinition, SpecialCardDefinition, CardKind::Seed> {
  int SeedsCount = 0;
  SeedColors Color = SeedColors::Blue;
};
struct VaseCardDefinition : DefinitionOf<VaseCardDefinition, SpecialCardDefinition, CardKind::Vase> {
  int FlowersCapacity = 0;
  SeedColors Color = SeedColors::Blue;
};
struct DefreezeGroupCardDefinition
    : DefinitionOf<DefreezeGroupCardDefinition, SpecialCardDefinition, CardKind::DefreezeGroup> {
  int DefreezeGroupIceId = 0;  // not its own group
};
struct BearCardDefinition : DefinitionOf<BearCardDefinition, SpecialCardDefinition, CardKind::Bear> {};
struct HoneyCardDefinition : DefinitionOf<HoneyCardDefinition, SpecialCardDefinition, CardKind::Honey> {};

struct DefreezeCardDefinition : DefinitionOf<DefreezeCardDefinition, CardDefinition, CardKind::Defreeze> {
  int DefreezeIceId = 0;        // not its own ice
  int DefreezeIceStrength = 0;  // layers it melts; at least one
};
struct LockCardDefinition : DefinitionOf<LockCardDefinition, CardDefinition, CardKind::Lock> {
  int GroupId = 0;
};
struct KeyCardDefinition : DefinitionOf<KeyCardDefinition, CardDefinition, CardKind::Key> {
  int GroupId = 0;
};
struct ConstraintCardDefinition
    : DefinitionOf<ConstraintCardDefinition, CardDefinition, CardKind::Constraint> {
  ::Quorvel::CompletionOrder CompletionOrder = ::Quorvel::CompletionOrder::Any;
  std::vector<ValueCardDataFilter> Filters;  // each is met by one play
};

// Deals its cards one after another onto its own place. The cursor is no part of documents.
struct CardDeckCardDefinition : DefinitionOf<CardDeckCardDefinition, CardDefinition, CardKind::CardDeck> {
  CardDefinitionList Cards;

  CardDeckCardDefinition() { IsFrontSideAlways = true; }
  bool IsEmpty() const { return nextCardIndex_ >= Cards.size(); }
  int RemainingCardsCount() const { return static_cast<int>(Cards.size() - nextCardIndex_); }
  bool ContainsCard(int cardId) const;
  std::shared_ptr<CardDefinition> CurrentCard() const;  // the last dealt one, or none
  // The next card, at the deck's place and one level above the one before; none when the deck is empty.
  std::shared_ptr<CardDefinition> PopCard();
  void PushLastCard();  // takes the last deal back; the drawing order goes on rising
  void SetToEndOfCards() { nextCardIndex_ = Cards.size(); }
  std::shared_ptr<CardDefinition> Clone() const override;  // full again, and face up

 private:
  std::size_t nextCardIndex_ = 0;
  int currentDrawingOrder_ = -1;
};

}  // namespace Quorvel
