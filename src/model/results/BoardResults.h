#pragma once

#include "model/definitions/GameDefinition.h"
#include "model/results/CounterResults.h"

namespace Quorvel::Result {

struct InitBoard final : Record<BoardResult, ResultKind::InitBoard> {
  std::vector<Card*> Cards;      // in board order
  std::vector<Card*> ShowCards;  // not filled: see InitShowCards
  bool IsExtraBoard = false;     // a following one
};
// Whether cards that lie face up can be played now. A second record follows when the board has ropes, with
// the cards of every whole rope.
struct RevealPlayables final : Record<BoardResult, ResultKind::RevealPlayables> {
  struct CardPlayability {
    Card* card = nullptr;
    bool isPlayable = false;
  };
  struct ConnectedCardPlayability {
    int chainId = 0;
    int cardIndex = 0;
    bool isPlayable = false;
  };
  std::vector<CardPlayability> CardsPlayability;
  std::optional<std::vector<ConnectedCardPlayability>> ConnectedCardsPlayability;
};
struct InitShowCards final : Record<BoardResult, ResultKind::InitShowCards> {
  std::vector<Card*> Cards;
};
struct MissMatch final : Record<BoardResult, ResultKind::MissMatch> {  // found before a stock draw
  std::vector<int> MissedCardIds;
};
struct CardNotPlayable final : Record<BoardResult, ResultKind::CardNotPlayable> {
  int CardId = 0;
};
struct ReassignCard final : Record<BoardResult, ResultKind::ReassignCard> {
  ::Quorvel::Card* Card = nullptr;
};
struct ShowCard final : Record<BoardResult, ResultKind::ShowCard, Undoable::Yes> {
  int CardId = 0;
  bool CanShowBack = false;  // a moving card lies on it
  bool ShouldRunInSequence = false;
};
struct ReverseShowCard final : Record<BoardResult, ResultKind::ReverseShowCard> {
  int CardId = 0;
  bool CanShowFront = false;
};
struct MatchCard final : Record<BoardResult, ResultKind::MatchCard, Undoable::Yes> {
  int CardId = 0;
  std::optional<::Quorvel::Suit> Suit;  // of a value card
  std::optional<CardColor> Color;       // the filter of a wildcard
  int ComboValue = 0;                   // the combo before this card joined it
  int ComboIndex = 0;
  int ComboLength = 0;
  std::shared_ptr<Result::AddGold> AddGold;    // also queued
  std::shared_ptr<Result::AddShard> AddShard;  // carried
};
struct ReverseMatchCard final : Record<BoardResult, ResultKind::ReverseMatchCard> {
  int CardId = 0;
  CardDefinition::ViewData ViewData;
};
struct UpdateConstraint final : Record<BoardResult, ResultKind::UpdateConstraint, Undoable::Yes> {
  std::shared_ptr<::Quorvel::Constraint> Constraint;
  Card* OtherCard = nullptr;  // the waste card that was used up
  bool Completed = false;
  std::optional<int> ChainId;
  std::optional<int> VaseId;  // got the flower of a seed
};
struct ReverseUpdateConstraint final : Record<BoardResult, ResultKind::ReverseUpdateConstraint> {
  std::shared_ptr<::Quorvel::Constraint> Constraint;
  Card* OtherCard = nullptr;
  bool WasCompleted = false;
  std::optional<int> VaseId;
  bool VaseWasFull = false;
  int FlowersLeft = 0;  // in the vase
};
struct ChangeValue final : Record<BoardResult, ResultKind::ChangeValue, Undoable::Yes> {
  int CardId = 0;
  std::optional<ValueCardData> NewValue;
  bool HasAnyColourMatchRestriction = false;
  bool ShouldRunParallel = false;    // not filled
  bool ShouldRunInSequence = false;  // not filled
  int DestroyValue = 0;
};
struct ReverseChangeValue final : Record<BoardResult, ResultKind::ReverseChangeValue> {
  int CardId = 0;
  std::optional<ValueCardData> OldValue;
  bool HasAnyColourMatchRestriction = false;
  Card* oldCard = nullptr;  // not filled
  int DestroyValue = 0;
};
struct MoveCard final : Record<BoardResult, ResultKind::MoveCard, Undoable::Yes> {
  int CardId = 0;
  MovingCardData MovingFeatureData;
  CardDefinition::ViewData NewViewData;
  bool ShouldRunInSequence = false;
  int PreviousIndex = 0;  // where undo takes the card back to
  CardDefinition::ViewData PreviousViewData;
};
struct ReverseMoveCard final : Record<BoardResult, ResultKind::ReverseMoveCard> {
  int CardId = 0;
  MovingCardData OldMovingFeatureData;
  CardDefinition::ViewData OldViewData;
};
struct UpdateLockAndKey final : Record<BoardResult, ResultKind::UpdateLockAndKey, Undoable::Yes> {
  Card* Lock = nullptr;
  Card* UsedKey = nullptr;
  bool Completed = false;  // the last key: the lock is gone too
};
struct ReverseUpdateLockAndKey final : Record<BoardResult, ResultKind::ReverseUpdateLockAndKey> {
  Card* Lock = nullptr;
  Card* UsedKey = nullptr;
  bool WasCompleted = false;
};
struct UpdateConstraintCard final : Record<BoardResult, ResultKind::UpdateConstraintCard, Undoable::Yes> {
  ConstraintCard* Card = nullptr;
  bool Completed = false;
};
struct ReverseUpdateConstraintCard final : Record<BoardResult, ResultKind::ReverseUpdateConstraintCard> {
  ConstraintCard* Card = nullptr;
  bool WasCompleted = false;
};
struct Defreeze final : Record<BoardResult, ResultKind::Defreeze, Undoable::Yes> {  // one layer of ice
  Card* DefreezeCard = nullptr;
  int DefreezeCardStrengthLeft = 0;
  Card* DefrozenCard = nullptr;
  int DefrozenCardStrengthLeft = 0;
  int DefrozenCardId = 0;
  bool WasOpenBefore = false;
  bool IceWasOpenBefore = false;
  int DefreezeIndex = 0;
};
struct ReverseDefreeze final : Record<BoardResult, ResultKind::ReverseDefreeze> {
  Card* DefreezeCard = nullptr;
  int DefreezeCardStrengthLeft = 0;
  Card* RefrozenCard = nullptr;
  int RefrozenCardId = 0;
  bool WasOpenBefore = false;
  bool IceWasOpenBefore = false;
};
struct ShowClouds final : Record<BoardResult, ResultKind::ShowClouds> {
  std::vector<Cloud> clouds;  // all so far
};
struct HideClouds final : Record<BoardResult, ResultKind::HideClouds> {  // made by views only
  std::vector<int> cloudIds;
};
struct ShowBooster final : Record<BoardResult, ResultKind::ShowBooster> {
  WinStreakType streakType = WinStreakType::Juggling;
  std::vector<Booster> boosters;
  std::vector<Card*> boosterCards;
  int totalCount = 0;
  int orderId = 0;
};
struct ShowWildBoosterToStock final : Record<BoardResult, ResultKind::ShowWildBoosterToStock> {
  std::vector<int> stockTargetIndex;
  std::vector<int> impostorCardId;  // the board cards that stand in for them
  std::vector<Card*> boosterCards;  // the new stock cards
};
struct ShowConnectionChain final : Record<BoardResult, ResultKind::ShowConnectionChain> {
  int chainId = 0;
  int total = 0;
  std::vector<int> cardIds;
  std::vector<int> lengths;
  bool isLongestOne = false;
};
struct ChainMatch {
  std::shared_ptr<MatchCard> match;
  struct Combo {
    std::shared_ptr<IncreaseCombo> increase;
    std::shared_ptr<RewardCombo> reward;  // or none
  } combo;
};
struct PlayConnectionChain final : Record<BoardResult, ResultKind::PlayConnectionChain, Undoable::Yes> {
  int chainId = 0;
  bool isReversed = false;  // played from the rope's last card
  std::vector<ChainMatch> matches;
};
struct ReverseConnectionChain final : Record<BoardResult, ResultKind::ReverseConnectionChain> {
  int chainId = 0;
  std::vector<ChainMatch> matches;
};
struct ShowCardFromDeck final : Record<BoardResult, ResultKind::ShowCardFromDeck> {
  ::Quorvel::Card* Card = nullptr;
  int CardDeckCardId = 0;
  int RemainingCards = 0;
  bool OverwriteHighlightable = false;
};
struct ReverseShowCardFromDeck final : Record<BoardResult, ResultKind::ReverseShowCardFromDeck> {
  int CardId = 0;
  int CardDeckCardId = 0;
  int RemainingCards = 0;
};
struct CardDeckComplete final : Record<BoardResult, ResultKind::CardDeckComplete, Undoable::Yes> {
  Card* CardDeck = nullptr;
};
struct ReverseCardDeckComplete final : Record<BoardResult, ResultKind::ReverseCardDeckComplete> {
  Card* CardDeck = nullptr;
};
struct UpdateFlameCards final : Record<BoardResult, ResultKind::UpdateFlameCards, Undoable::Yes> {
  int FlameMoveCounter = 0;  // before the update
  Card* LastBurningCard = nullptr;
  Card* BurningCard = nullptr;
  std::vector<Card*> CleanCards;        // whose flame went out
  std::vector<int> CleanCardsStrength;  // before that: two cards can burn at a time
};
struct ReverseUpdateFlameCards final : Record<BoardResult, ResultKind::ReverseUpdateFlameCards> {
  Card* BurningCard = nullptr;
  std::vector<Card*> FlameCards;
};

}  // namespace Quorvel::Result
