/*
 * Declares the records for level-wide events and for special cards that fire or are taken back.
 * Record passes its fixed kind and undo flag up through the inherited constructors to BaseResult.
 * Special and ReverseSpecial sit in between, so code can read a special's place and card before it
 * knows the exact kind. The specials from Bomb to CoupleCard are undoable, their reverse records
 * are not.
 */
#pragma once

#include <map>

#include "model/results/BoardResults.h"

// Records of the level as a whole and of its special cards.
namespace Quorvel {

enum class SpecialLocation { Board, Waste };

namespace Result {

// Its kind opens the GameResult range, so a new level-wide kind must come after it in
// QUORVEL_RESULT_KINDS.
struct HideOffer final : Record<GameResult, ResultKind::HideOffer> {};    // made by the level controller
struct Interaction final : Record<GameResult, ResultKind::Interaction> {  // after each player action
  bool hasTopGoldWildcard = false;
  bool justUsedMoreCards = false;
  bool hasPlayableCard = false;
  bool isStockEmpty = false;
  bool oneStepBeforeCombo = false;
  bool isLevelWon = false;
};
struct DeclinedCardDraw final : Record<GameResult, ResultKind::DeclinedCardDraw> {
  int CardId = 0;
};
struct DeclinedWildcardDraw final : Record<GameResult, ResultKind::DeclinedWildcardDraw> {};

// A special card that fired.
struct Special : GameResult {
  // Hides the wider range inherited from GameResult. A new special's kind must stand between these
  // two in QUORVEL_RESULT_KINDS, or it falls outside Special.
  static constexpr ResultKind First = ResultKind::Bomb, Last = ResultKind::CoupleCard;
  using GameResult::GameResult;
  SpecialLocation Location = SpecialLocation::Board;
  ::Quorvel::SpecialCard* SpecialCard = nullptr;
};
struct ReverseSpecial : GameResult {
  // ReverseCoupleCard also ends the GameResult range, so a kind added behind it would belong to
  // neither.
  static constexpr ResultKind First = ResultKind::ReverseBomb, Last = ResultKind::ReverseCoupleCard;
  using GameResult::GameResult;
  SpecialLocation Location = SpecialLocation::Board;
  ::Quorvel::SpecialCard* SpecialCard = nullptr;
  bool IsShowable = false;  // for vases only
};

// Not a record, so it has no Arena of its own: card stays valid through the Arena of the record
// that holds this entry. The reward pointers start null.
struct RemovedCard {
  Card* card = nullptr;
  std::shared_ptr<AddGold> reward;  // both carried
  std::shared_ptr<AddShard> shardReward;
};

struct Bomb final : Record<Special, ResultKind::Bomb, Undoable::Yes> {
  std::vector<RemovedCard> RemovedCardsWithRewards;
};
struct MagicDie final : Record<Special, ResultKind::MagicDie, Undoable::Yes> {
  std::vector<PositionedCard> AddedCards;
  std::vector<Card*> RemovedCards;
  MagicDieRollResult RollResult = MagicDieRollResult::Gold;
  std::shared_ptr<AddGold> CardReward;             // also queued
  // Qualified because the member takes the type's own name within this struct.
  std::shared_ptr<Result::OutOfCards> OutOfCards;  // carried
};
struct StockModifier final : Record<Special, ResultKind::StockModifier, Undoable::Yes> {
  std::vector<PositionedCard> AddedCards;
  std::vector<Card*> RemovedCards;
};
struct ClearCards final : Record<Special, ResultKind::ClearCards, Undoable::Yes> {  // one step
  ClearCardsCard::State CurrentState = ClearCardsCard::State::Show;
  std::vector<RemovedCard> RemovedCardsWithRewards;
  ClearCardsType Type = ClearCardsType::MagicWand;
  // Each filter can be empty by itself, so no suit, number or colour has to stand for "no filter".
  std::optional<Suit> SuitFilter;
  std::optional<Number> NumberFilter;
  std::optional<CardColor> ColorFilter;
};
struct Wind final : Record<Special, ResultKind::Wind, Undoable::Yes> {
  std::vector<int> CloudsIdsToHide;
};
struct Seeds final : Record<Special, ResultKind::Seeds, Undoable::Yes> {
  std::vector<Card*> SeedGrowCards;
  // An entry {4, 2} means two seeds for vase 4. Look ids up with find: operator[] would add a
  // missing vase to the record.
  std::map<int, int> SeedsCountByDirectlyFilledVases;  // by vase id
  std::map<int, bool> SeedsDirectlyFilledAtLast;       // whether the vase was full then
};
struct FlowerVase final : Record<Special, ResultKind::FlowerVase, Undoable::Yes> {
  bool WasVaseCovered = false;
};
struct Gold final : Record<Special, ResultKind::Gold, Undoable::Yes> {
  std::shared_ptr<Result::AddGold> AddGold;  // also queued
};
struct DefreezeGroup final : Record<Special, ResultKind::DefreezeGroup, Undoable::Yes> {
  std::vector<int> DefrozenCardIds;
};
struct CoupleCard final : Record<Special, ResultKind::CoupleCard, Undoable::Yes> {  // the bear is SpecialCard
  ::Quorvel::HoneyCard* HoneyCard = nullptr;
};

struct ReverseBomb final : Record<ReverseSpecial, ResultKind::ReverseBomb> {
  std::vector<Card*> RestoredCards;
};
struct ReverseMagicDie final : Record<ReverseSpecial, ResultKind::ReverseMagicDie> {
  // Only cards are listed here, as the gold of a roll is an undoable record itself.
  std::vector<PositionedCard> AddedCards;
  std::vector<Card*> RemovedCards;
};
struct ReverseStockModifier final : Record<ReverseSpecial, ResultKind::ReverseStockModifier> {
  std::vector<PositionedCard> AddedCards;
  std::vector<Card*> RemovedCards;
};
struct ReverseClearCards final : Record<ReverseSpecial, ResultKind::ReverseClearCards> {
  ClearCardsCard::State CurrentState = ClearCardsCard::State::Show;
  std::vector<Card*> RestoredCards;
  ClearCardsType Type = ClearCardsType::MagicWand;
};
struct ReverseWind final : Record<ReverseSpecial, ResultKind::ReverseWind> {
  std::vector<int> HiddenCloudsIds;
};
struct ReverseSeeds final : Record<ReverseSpecial, ResultKind::ReverseSeeds> {
  std::vector<Card*> SeedGrowCards;
  std::map<int, int> SeedsCountFilledDirectlyToVases;
  std::map<int, bool> SeedsDirectlyFilledAtLast;
  std::map<int, int> FlowersLeft;  // in these vases
};
struct ReverseFlowerVase final : Record<ReverseSpecial, ResultKind::ReverseFlowerVase> {};
// Needs no amount: ReverseAddGold has the removed gold and the new total.
struct ReverseGold final : Record<ReverseSpecial, ResultKind::ReverseGold> {};
struct ReverseDefreezeGroup final : Record<ReverseSpecial, ResultKind::ReverseDefreezeGroup> {
  std::vector<int> RefrozenCardIds;
};
struct ReverseCoupleCard final : Record<ReverseSpecial, ResultKind::ReverseCoupleCard> {
  ::Quorvel::HoneyCard* HoneyCard = nullptr;
};

}  // namespace Result
}  // namespace Quorvel
