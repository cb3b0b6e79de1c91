#pragma once

#include "model/board/Board.h"
#include "model/Combo.h"
#include "model/Counters.h"
#include "model/dealing/ArtSystem.h"
#include "model/stock/Stock.h"
#include "model/stock/Waste.h"
#include "model/Tuning.h"

namespace Quorvel {

class CardAssigner;
class Undo;

// Everything a level starts with. Copied in: the caller may change its own afterwards, and several threads
// may start levels from one definition.
struct GameParameters {
  ArtParameter artParameter;               // its progress and value are read from the level itself
  Random* stockCardCountRandom = nullptr;  // sizes the stock; seeded with the level, so that it repeats
  const GameDefinition* gameDefinition = nullptr;
  LevelTuning levelTuning;
  // None for play without a screen, which keeps no records and has no undo.
  std::shared_ptr<ResultQueue> viewQueue;
  GameConstraints constraints = GameConstraints::None;
  std::optional<ComboReward> comboReward;
  std::optional<LevelReward> levelReward;
  int scoreBooster = 1;
  int scoreBoosterIndex = 0;
  std::optional<CardDraw> cardDraw;
  int distributedShards = 0;
  int shardsPerDice = 0;
  int currentShard = 0;
  bool isBardGameActive = false;  // the dice board event: shows the shard bar
  std::optional<int> stockCut, minStockLeft;
  int actionCountToFlameMove = Board::ActionCountToFlameMoveDefaultValue;
};

// One attempt at a level, playable as soon as it is made. One call for each player action: it changes the
// level at once and queues what happened, and it never waits for a view. Refusals are records too. After a
// win it ignores further play; a quit level can go on.
class Game {
 public:
  explicit Game(GameParameters parameters);
  ~Game();
  Game(const Game&) = delete;

  // --- Player actions. Undo can take back taps only; the others clear its history.
  void HandleCard(int cardId);     // a tap on a board card or on the stock
  bool PlayBoardCard(int cardId);  // without an undo point; true when this won the level
  bool DrawStockCard();            // the same
  void DrawNewCards(bool isBonusStockCardActive, bool fromAd);
  void AddWildcard();
  bool CanAddWildcard() const;
  void ShowDeclinedWildcardDraw();
  void Undo();
  void ClearUndoHistory();
  void UseBoosters(std::vector<Booster> boosters, WinStreakType streakType);
  void AbortLevel(bool hasAdditionalItems);
  LevelEndgame::EndgameState CurrentStateOnClose(bool hasAdditionalItems) const;

  // --- For the parts of the level
  bool CheckForWin();
  bool WinLevel();
  void PlaySpecial(SpecialCard* card, SpecialLocation location);
  void PlaySpecials(const std::vector<SpecialCard*>& cards, SpecialLocation location);
  void Undo(const BaseResult& record);

  ::Quorvel::Board& Board() { return *board_; }
  ::Quorvel::Stock& Stock() { return *stock_; }
  ::Quorvel::Waste& Waste() { return *waste_; }
  ::Quorvel::Score& Score() { return *score_; }
  ::Quorvel::Chest& Chest() { return *chest_; }
  ::Quorvel::ShardBar& ShardBar() { return *shardBar_; }
  const ::Quorvel::Combo& Combo() const { return *combo_; }
  ::Quorvel::ArtSystem& DrawLuck() { return *artSystem_; }
  GameState State() const { return state_; }
  bool CanShowUndo() const;
  int CardsTillNextCombo() const { return combo_->StepsTillCombo(); }
  int ScoreBooster() const { return scoreBooster_; }
  int ScoreBoosterIndex() const { return scoreBoosterIndex_; }
  // The stock size that a level chooses; none for a level without cards.
  static std::optional<StockDefinition> GetStockDefinition(const GameDefinition* definition,
                                                           const ArtTuning& tuning, Random& random);

  std::optional<::Quorvel::ComboReward> ComboReward;
  std::optional<::Quorvel::LevelReward> LevelReward;
  std::optional<::Quorvel::CardDraw> CardDraw;
  int DistributedShards, ShardsPerDice, CurrentShards;
  bool AllowDrawWhilePlayableExists = true;  // tutorials switch it off while they guide play
  // UTC milliseconds of the last accepted action. 0 after a refused draw, so that hints come at once.
  std::optional<std::int64_t> LastInteractionAt;
  std::shared_ptr<LevelEndgame::SingleGameMissionsCounter> LocalMissionsCounter;

 private:
  static std::optional<ScoreDefinition> GetScoreDefinition(const GameDefinition* definition);
  void ReportInteraction(bool justUsedMoreCards);
  void ReverseSpecial(const Result::Special& record);

  const std::shared_ptr<CardArena> arena_;
  const GameConstraints constraints_;
  const int scoreBooster_, scoreBoosterIndex_;
  const std::vector<double> missCardPunishmentChances_, stockSameRejectionChance_;
  int missedCardPunishmentLevel_ = 0;
  GameState state_ = GameState::Ongoing;

  ResultQueueManager queue_;
  std::unique_ptr<CardAssigner> cardAssigner_;
  std::unique_ptr<::Quorvel::Board> board_;
  std::unique_ptr<::Quorvel::Stock> stock_;
  std::unique_ptr<::Quorvel::Waste> waste_;
  std::unique_ptr<::Quorvel::Score> score_;
  std::unique_ptr<::Quorvel::Combo> combo_;
  std::unique_ptr<::Quorvel::Chest> chest_;
  std::unique_ptr<::Quorvel::ShardBar> shardBar_;
  std::unique_ptr<::Quorvel::Undo> undo_;
  std::unique_ptr<ArtSystem> artSystem_;
};

}  // namespace Quorvel
