#pragma once

#include <array>
#include <unordered_map>

#include "model/cards/Card.h"

// Cards without a number of their own, or that act on the board instead of being matched. They hold data
// only: the board, the stock and the level play them. Lists of earlier choices survive undo, so that a replay
// gives the same outcome.
namespace Quorvel {

class SpecialCard : public Card {
 public:
  static constexpr CardKind First = CardKind::Wind, Last = CardKind::Honey;

 protected:
  using Card::Card;
};

class WindCard final : public SpecialCard {
 public:
  static constexpr CardKind First = CardKind::Wind, Last = First;
  explicit WindCard(std::shared_ptr<WindCardDefinition> definition);
};

class BombCard final : public SpecialCard {
 public:
  static constexpr CardKind First = CardKind::Bomb, Last = First;
  static constexpr double Diameter = 1.0;  // used as the radius
  explicit BombCard(std::shared_ptr<BombCardDefinition> definition);
  static bool IsInsideRadius(const CardDefinition::ViewData& card, const CardDefinition::ViewData& bomb);
};

class MagicDieCard final : public SpecialCard {
 public:
  static constexpr CardKind First = CardKind::MagicDie, Last = First;
  using MagicDieRollResult = ::Quorvel::MagicDieRollResult;
  explicit MagicDieCard(std::shared_ptr<MagicDieCardDefinition> definition);
  std::optional<MagicDieRollResult> RollResult;  // absent until it is decided
  static int GetStockModificationCount(MagicDieRollResult result);
};

class StockModifierCard final : public SpecialCard {
 public:
  static constexpr CardKind First = CardKind::StockModifier, Last = First;
  explicit StockModifierCard(std::shared_ptr<StockModifierCardDefinition> definition);
  int StockChangeAmount;
};

class ClearCardsCard final : public SpecialCard {
 public:
  static constexpr CardKind First = CardKind::ClearCards, Last = First;
  using ClearCardsType = ::Quorvel::ClearCardsType;
  enum class State { Show, DissolveNext, Disappear };
  static constexpr int CardsPerWand = 3;
  explicit ClearCardsCard(std::shared_ptr<ClearCardsCardDefinition> definition);

  ValueCardDataFilter Filter;  // what it clears
  ClearCardsType Type;
  State CurrentStep = State::Show;
  int CardsCleared = 0;                       // by a magic wand, at most CardsPerWand
  std::vector<Card*> PlayableCardsWhenDrawn;  // on the board at its first step
  std::vector<Card*> CardsClearedList;        // what a magic wand chose
  bool HasBeenAlreadyDrawn = false;           // a magic wand finished once
  bool BoardChangedSinceUndo = false;
  bool IsFromTheBoard = false;
};

class GoldCard final : public SpecialCard {
 public:
  static constexpr CardKind First = CardKind::Gold, Last = First;
  explicit GoldCard(std::shared_ptr<GoldCardDefinition> definition);
  int Amount;
};

class SeedCard final : public SpecialCard {
 public:
  static constexpr CardKind First = CardKind::Seed, Last = First;
  using Colors = SeedColors;
  explicit SeedCard(std::shared_ptr<SeedCardDefinition> definition);
  Colors Color;
  int SeedsCount;
  std::vector<Card*> ChosenSeededCards;  // in the order chosen, never emptied
};

class VaseCard final : public SpecialCard {
 public:
  static constexpr CardKind First = CardKind::Vase, Last = First;
  explicit VaseCard(std::shared_ptr<VaseCardDefinition> definition);
  SeedColors Color;
  int FlowersCapacity;
  int FlowersFilled = 0;
  bool WasVaseCovered = false;  // when seeds filled it
  bool IsFull() const { return FlowersCapacity == FlowersFilled; }
};

class DefreezeGroupCard final : public SpecialCard {
 public:
  static constexpr CardKind First = CardKind::DefreezeGroup, Last = First;
  explicit DefreezeGroupCard(std::shared_ptr<DefreezeGroupCardDefinition> definition);
  int DefreezeGroupIceId;
};

class HoneyCard final : public SpecialCard {
 public:
  static constexpr CardKind First = CardKind::Honey, Last = First;
  explicit HoneyCard(std::shared_ptr<HoneyCardDefinition> definition);
};

class BearCard final : public SpecialCard {
 public:
  static constexpr CardKind First = CardKind::Bear, Last = First;
  explicit BearCard(std::shared_ptr<BearCardDefinition> definition);
  HoneyCard* CoupleCardToPlayWith = nullptr;
};

// Melts ice layer by layer, and leaves the board with its last strength.
class DefreezeCard final : public Card {
 public:
  static constexpr CardKind First = CardKind::Defreeze, Last = First;
  explicit DefreezeCard(std::shared_ptr<DefreezeCardDefinition> definition);
  std::vector<Card*> LastDefrozenCards;  // by the strength it had, from 1
  int DefreezeIceId;
  int DefreezeIceStrength;
  std::optional<std::vector<Card*>> PlayableCardsWhenDrawn;
};

class LockCard final : public Card {
 public:
  static constexpr CardKind First = CardKind::Lock, Last = First;
  explicit LockCard(std::shared_ptr<LockCardDefinition> definition);
  int GroupId;
};

class KeyCard final : public Card {
 public:
  static constexpr CardKind First = CardKind::Key, Last = First;
  explicit KeyCard(std::shared_ptr<KeyCardDefinition> definition);
  int GroupId;
};

// Leaves the board once its lock is completed.
class ConstraintCard final : public Card {
 public:
  static constexpr CardKind First = CardKind::Constraint, Last = First;
  explicit ConstraintCard(std::shared_ptr<ConstraintCardDefinition> definition);
};

class CardDeckCard final : public Card {
 public:
  static constexpr CardKind First = CardKind::CardDeck, Last = First;
  explicit CardDeckCard(std::shared_ptr<CardDeckCardDefinition> definition);
  CardDeckCardDefinition& CardDefinition() const {
    return static_cast<CardDeckCardDefinition&>(*BaseDefinition);
  }
  // The objects made for the deck's cards, which come back when a card is dealt again after an undo.
  void AddGeneratedCard(int cardId, Card* card) { generatedCards_.emplace(cardId, card); }
  Card* GetGeneratedCard(int cardId) const;

 private:
  std::unordered_map<int, Card*> generatedCards_;
};

}  // namespace Quorvel
