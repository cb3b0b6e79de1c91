#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "model/cards/Constraint.h"
#include "model/cards/ValueCardData.h"
#include "model/definitions/CardDefinitions.h"

// The live cards of a level. One object lasts for the whole level and moves between board, stock and waste.
// A card that is dealt its face is replaced by a new object with the same Id: compare cards by Id, and look
// them up again after a deal.
namespace Quorvel {

enum class ComboColor { Unassigned, Red, Black, Wild };

struct MovingCardData {
  int movingCardGroupId = 0;
  int movingCardIndex = 0;  // the current position
  std::vector<std::shared_ptr<CardDefinition>> cardDefinations;
};

class Card {
 public:
  virtual ~Card() = default;
  Card(const Card&) = delete;

  const CardKind Kind;
  bool IsFrontSideAlways = false;
  bool IsOptional = false;
  bool IsMovingCard = false;
  bool WasCovered = false;
  int Id = 0;
  int IceStrength = 0;  // layers left
  int FlipCount = 0;
  int DistributedGold = 0;  // credited when the card is cleared
  int DistributedShard = 0;
  std::optional<int> IceId, IceGroupId;
  std::vector<int> BlockingMyselfCardIds;
  MovingCardData CurrentMovingCardData;
  CardDefinition::ViewData View;  // where the card was at first
  std::shared_ptr<::Quorvel::Constraint> Constraint;
  std::shared_ptr<CardDefinition> BaseDefinition;  // none for trial cards

  int FlameStrength() const { return BaseDefinition ? BaseDefinition->FlameStrength.value_or(0) : 0; }
  void SetFlameStrength(int strength) {
    if (BaseDefinition) BaseDefinition->FlameStrength = strength;
  }
  bool HasUncompletedConstraint() const { return Constraint && !Constraint->IsCompleted(); }
  bool IsLuckyCard() const;
  // Where the card is now: a moving card keeps its place in its definition.
  const CardDefinition::ViewData& CurrentView() const { return IsMovingCard ? BaseDefinition->View : View; }
  // None when the card has no positions.
  const CardDefinition* CurrentMarkedCardDefinition() const;
  const CardDefinition* PrevMarkedCardDefinition() const;

  // Whether the other card may be played onto this one. Not symmetric: ask the waste card.
  bool CanBePlayedWith(const Card& other) const;
  // The open constraint, of this card or else of the other one, that accepts its opposite.
  ::Quorvel::Constraint* GetPlayableConstraint(const Card& other) const;
  ComboColor GetComboColor() const;

  // Moves on to the next valid position and takes its view, or stays. `cards` are those on the board.
  void OnDraw(const std::vector<Card*>& cards);
  // Goes back to where it stood. Not searched for: what was valid then need not be valid now.
  void UndoDraw(int movingCardIndex, const CardDefinition::ViewData& view);
  bool IsValidMovingCard(const std::vector<Card*>& cards, int i) const;

  void GrowSeed(const SeedCard& seedCard);
  void ClearSeedConstraint();

  friend bool operator==(const Card& a, const Card& b) { return a.Id == b.Id; }

 protected:
  explicit Card(CardKind kind) : Kind(kind) {}
  Card(CardKind kind, std::shared_ptr<CardDefinition> definition);
};

// Dealt a face when it is shown or drawn.
class UnassignedCard final : public Card {
 public:
  static constexpr CardKind First = CardKind::Unassigned, Last = First;
  // Keeps a value card definition as the original, which says how the dealt card will be.
  explicit UnassignedCard(std::shared_ptr<CardDefinition> definition);
  explicit UnassignedCard(int id);  // a stock card
  std::shared_ptr<CardDefinition> OriginalCardDefinition;
};

// Counts down with each value change; takes a card off the stock each time it runs out.
class DestroyerCard : public Card {
 public:
  static constexpr CardKind First = CardKind::Value, Last = CardKind::Wild;
  int DestroyAmount = 0;  // 0 for cards that never destroy
  int DefaultAmount = 0;
  bool LimitReached = false;  // by the last change

  virtual void ChangeValue();
  virtual void UndoChangeValue();

 protected:
  explicit DestroyerCard(CardKind kind) : Card(kind) {}
  DestroyerCard(CardKind kind, std::shared_ptr<CardDefinition> definition);
};

class ValueCard : public DestroyerCard {
 public:
  static constexpr CardKind First = CardKind::Value, Last = CardKind::Swapping;
  using MatchingRestriction = ::Quorvel::MatchingRestriction;

  explicit ValueCard(std::shared_ptr<ValueCardDefinition> definition);
  // Takes the place of another card, with its definition, but without restrictions and chain.
  ValueCard(const Card& card, const ValueCardData& values);
  // A trial card without id and definition, to test what a value would do. Allocates nothing.
  explicit ValueCard(const ValueCardData& values, MatchingRestriction restrictions = {});

  ValueCardData ValueData;
  MatchingRestriction MatchingRestrictions = MatchingRestriction::None;

  // What it shows now.
  ValueCardData CurrentValueData() const { return Kind == CardKind::Value ? ValueData : ChangedValueData(); }
  ::Quorvel::Number Number() const { return CurrentValueData().CardNumber; }
  ::Quorvel::Suit Suit() const { return CurrentValueData().CardSuit; }
  CardColor Color() const { return CurrentValueData().CardColor(); }

  bool IsPlayableWith(const ValueCard& other) const;  // the other onto this one
  void UpdateValue(const ValueCardData& value) { ValueData = value; }
  void UpdateSeedConstraintFrom(const UnassignedCard& card);  // which must carry a seed

 protected:
  ValueCard(CardKind kind, std::shared_ptr<ValueCardDefinition> definition);
  virtual ValueCardData ChangedValueData() const { return ValueData; }  // only asked of changing cards
};

class ChangingValueCard : public ValueCard {
 public:
  static constexpr CardKind First = CardKind::Stepping, Last = CardKind::Swapping;
  void ChangeValue() override = 0;
  void UndoChangeValue() override = 0;

 protected:
  using ValueCard::ValueCard;
};

class SteppingValueCard final : public ChangingValueCard {
 public:
  static constexpr CardKind First = CardKind::Stepping, Last = First;
  using SteppingType = ::Quorvel::SteppingType;
  explicit SteppingValueCard(std::shared_ptr<SteppingValueCardDefinition> definition);
  std::map<SteppingType, int> StepDefinitions;

  void ChangeValue() override;
  void UndoChangeValue() override;

 private:
  ValueCardData ChangedValueData() const override { return currentValueData_; }
  int Step(SteppingType type) const;
  ValueCardData currentValueData_;
};

class UpDownCard final : public ChangingValueCard {
 public:
  static constexpr CardKind First = CardKind::UpDown, Last = First;
  using ChangeType = UpDownChangeType;
  explicit UpDownCard(std::shared_ptr<UpDownValueCardDefination> definition);
  ChangeType changeType;

  void ChangeValue() override;
  void UndoChangeValue() override;
  // A trial card with the value after the next change. Lasts until the next call.
  ValueCard& CardValueOnNextTurn();

 private:
  ValueCardData ChangedValueData() const override { return currentValueData_; }
  ValueCardData currentValueData_;
  ValueCard next_{ValueCardData()};
};

// Shows one of two values in turn.
class SwappingValueCard final : public ChangingValueCard {
 public:
  static constexpr CardKind First = CardKind::Swapping, Last = First;
  explicit SwappingValueCard(std::shared_ptr<SwappingValueCardDefinition> definition);
  bool IsValueLocked = false;  // since it left the board
  bool SuitOnly = false;
  ValueCardData OtherValueData;

  void ChangeValue() override;
  void UndoChangeValue() override { ChangeValue(); }
  // A trial card with the value after the next change, which ice, a flame or the lock may keep. Lasts until
  // the next call.
  ValueCard& CardValueOnNextTurn();
  std::shared_ptr<SwappingValueCardDefinition> Definition() const {
    return std::static_pointer_cast<SwappingValueCardDefinition>(BaseDefinition);
  }

 private:
  ValueCardData ChangedValueData() const override { return useOther_ ? OtherValueData : ValueData; }
  bool useOther_ = false;
  ValueCard next_{ValueCardData()};
};

class WildCard final : public DestroyerCard {
 public:
  static constexpr CardKind First = CardKind::Wild, Last = First;
  explicit WildCard(std::shared_ptr<WildCardDefinition> definition);
  ValueCardDataFilter Filter;
  bool HasGoldRim = false;
  bool IsColoredWildCard = false;
  bool IsSuitOnlyCard = false;
  bool IsGoldWildCard = false;  // the plain one: accepts everything

  bool IsPlayableWith(const Card& other) const;
};

}  // namespace Quorvel
