#pragma once

#include <optional>
#include <vector>

#include "model/cards/CardContainer.h"
#include "model/cards/SpecialCards.h"
#include "model/GameTypes.h"
#include "model/results/Result.h"

// Records of the stock, waste, combo, score, chest, shard bar and undo button. "Carried" records travel
// inside another one and are not queued themselves.
namespace Quorvel::Result {

enum class ComboRewardKind { Gold, ExtraCard, Wildcard, Star };

// --- Stock

struct InitStock final : Record<StockResult, ResultKind::InitStock> {
  std::vector<Card*> Cards;
};
struct DrawNewCards final : Record<StockResult, ResultKind::DrawNewCards> {
  std::vector<Card*> Cards;
  bool BonusCardActive = false;
};
struct OutOfCards final : Record<StockResult, ResultKind::OutOfCards> {
  int DrawCount = 0;  // refills so far
};
struct AssignCard final : Record<StockResult, ResultKind::AssignCard> {  // a stock card was dealt its face
  ::Quorvel::Card* Card = nullptr;
};
struct DrawCard final : Record<StockResult, ResultKind::DrawCard, Undoable::Yes> {
  int CardId = 0;
  bool IsLuckyCard = false;
};
struct RemoveCard final : Record<StockResult, ResultKind::RemoveCard, Undoable::Yes> {  // by a destroyer
  ::Quorvel::Card* Card = nullptr;
  bool ShowCard = false;
};
struct ReverseRemoveCard final : Record<StockResult, ResultKind::ReverseRemoveCard> {
  ::Quorvel::Card* Card = nullptr;
};
struct ReverseDrawCard final : Record<StockResult, ResultKind::ReverseDrawCard> {
  int CardId = 0;
};
struct AddComboCards final : Record<StockResult, ResultKind::AddComboCards, Undoable::Yes> {  // carried
  std::vector<PositionedCard> PositionedCards;                                                // lowest first
};
struct ReverseAddComboCards final : Record<StockResult, ResultKind::ReverseAddComboCards> {  // carried
  std::vector<int> CardIds;
};

// --- Chest. Views set isShown once they have shown the addition: the same record can reach them on its own
// and carried by another one.

struct InitChest final : Record<ChestResult, ResultKind::InitChest> {};
struct AddGold final : Record<ChestResult, ResultKind::AddGold, Undoable::Yes> {
  int totalGold = 0;
  ChestGoldType addedType = ChestGoldType::Match;
  int addedGold = 0;
  bool isShown = false;
};
struct ReverseAddGold final : Record<ChestResult, ResultKind::ReverseAddGold> {
  int totalGold = 0;
  ChestGoldType removedType = ChestGoldType::Match;
  int removedGold = 0;
};
struct AddScore final : Record<ChestResult, ResultKind::AddScore, Undoable::Yes> {  // stars
  int totalScore = 0;
  int addedScore = 0;
  bool isShown = false;
};
struct ReverseAddScore final : Record<ChestResult, ResultKind::ReverseAddScore> {
  int totalScore = 0;
  int removedScore = 0;
};
struct AddDice final : Record<ChestResult, ResultKind::AddDice, Undoable::Yes> {
  int totalDice = 0;  // not filled
  int addedDice = 0;
  bool isShown = false;
};
struct ReverseAddDice final : Record<ChestResult, ResultKind::ReverseAddDice> {
  int totalDice = 0;  // not filled
  int removedDice = 0;
};

// --- Score. The score has no queue: IncreaseScore is only carried, the other two are never sent.

struct InitScore final : Record<ScoreResult, ResultKind::InitScore> {
  std::vector<float> StarScores;
};
struct IncreaseScore final : Record<ScoreResult, ResultKind::IncreaseScore, Undoable::Yes> {
  float Score = 0;  // as a share of the three-star score
  std::array<bool, 3> Stars{};
};
struct ReverseIncreaseScore final : Record<ScoreResult, ResultKind::ReverseIncreaseScore> {
  float Score = 0;
  std::array<bool, 3> Stars{};
};

struct RewardRemainingCards final : Record<StockResult, ResultKind::RewardRemainingCards> {
  struct CardReward {
    Card* card = nullptr;
    std::shared_ptr<AddGold> addGold;  // also queued
    std::shared_ptr<IncreaseScore> increaseScore;
  };
  std::vector<CardReward> CardRewards;
};

// --- Waste

struct DrawWildcard final : Record<WasteResult, ResultKind::DrawWildcard> {
  WildCard* Card = nullptr;
};
struct DestroyCards final : Record<WasteResult, ResultKind::DestroyCards> {
  std::vector<int> CardIds;
};

// --- Combo

struct InitCombo final : Record<ComboResult, ResultKind::InitCombo> {
  std::vector<ComboRewardKind> NextRewards, NextAdditionalRewards;  // of this bucket and the next
  int ComboLength = 0;
};
struct IncreaseCombo final : Record<ComboResult, ResultKind::IncreaseCombo, Undoable::Yes> {
  ComboColor CardColor = ComboColor::Unassigned;
  int NextIndex = 0;  // cards now in the bucket
};
struct ResetCombo final : Record<ComboResult, ResultKind::ResetCombo, Undoable::Yes> {};
struct RewardCombo final : Record<ComboResult, ResultKind::RewardCombo, Undoable::Yes> {
  ComboRewardKind Reward = ComboRewardKind::Star;
  ComboRewardKind AdditionalReward = ComboRewardKind::Gold;
  std::vector<ComboRewardKind> NextRewards, NextAdditionalRewards;
  int NextComboLength = 0;
  bool DoubleReward = false;  // one colour all through; only reported
  int ComboChainCount = 0;
  ResultPointer RewardResult;            // the star's AddScore, also queued
  ResultPointer AdditionalRewardResult;  // AddComboCards, or none
  int UsedWildcards = 0;
  int ComboLength = 0;
  int ComboIndex = 0;
};
struct ReverseIncreaseCombo final : Record<ComboResult, ResultKind::ReverseIncreaseCombo> {
  std::vector<ComboColor> CardColors;
};
struct ReverseResetCombo final : Record<ComboResult, ResultKind::ReverseResetCombo> {
  std::vector<ComboColor> CardColors;
  int ComboChainCount = 0;
};
struct ReverseRewardCombo final : Record<ComboResult, ResultKind::ReverseRewardCombo> {
  ComboRewardKind RewardToRevoke = ComboRewardKind::Star;
  ComboRewardKind AdditionalRewardToRevoke = ComboRewardKind::Gold;
  bool RewardToRevokeWasDoubled = false;
  std::vector<ComboRewardKind> NextRewards, NextAdditionalRewards;
  int ComboLength = 0;
  int ComboChainCount = 0;
  std::shared_ptr<ReverseAddComboCards> CardsResult;  // not filled: a bucket's own reward is a star
  std::shared_ptr<ReverseAddComboCards> AdditionalCardsResult;
};

// --- Shard bar

struct InitShardBar final : Record<ShardBarResult, ResultKind::InitShardBar> {  // only when it is shown
  int totalShard = 0;
  int currentShard = 0;
  bool isActive = false;
};
struct AddShard final : Record<ShardBarResult, ResultKind::AddShard, Undoable::Yes> {  // carried
  int prevShard = 0;
  int currentShard = 0;
  int shardsToAdd = 0;
  bool isCompleted = false;
  ResultPointer rewardResult;  // the AddDice of a full bar, also queued
};
struct ReverseAddShard final : Record<ShardBarResult, ResultKind::ReverseAddShard> {
  int currentShard = 0;
};

// --- Undo button

struct UndoAllowed final : Record<UndoResult, ResultKind::UndoAllowed> {
  int UndoCount = 0;
};
struct UndoNotAllowed final : Record<UndoResult, ResultKind::UndoNotAllowed> {
  bool EndGame = false;
};

}  // namespace Quorvel::Result
