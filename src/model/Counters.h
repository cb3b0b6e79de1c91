#pragma once

#include <array>

#include "model/results/CounterResults.h"
#include "model/results/LevelEndgame.h"
#include "model/results/ResultQueue.h"

// What a level counts up: score, chest and shards.
namespace Quorvel {

struct ScoreDefinition;

// Reports nothing and is not taken back by undo.
class Score {
 public:
  explicit Score(const ScoreDefinition* definition);
  int CurrentScore = 0;

  std::shared_ptr<Result::IncreaseScore> IncreaseScore(int amount);
  std::array<bool, 3> Stars() const;
  float CurrentScorePct() const;  // of three stars; no finite number without thresholds

 private:
  std::array<int, 3> starScores_{};
};

// What the level pays out. The score booster multiplies gold and stars, not dice.
class Chest {
 public:
  Chest(ResultQueueManager& queue, int scoreBooster);

  int Gold() const;
  int Stars() const { return stars_; }
  int Dice() const { return dice_; }
  const std::shared_ptr<TypedGoldMap>& TypedGold() const { return typedGold_; }

  // Queue their record unless told not to.
  std::shared_ptr<Result::AddGold> AddGold(ChestGoldType type, int amount, bool ignoreQueue = false);
  std::shared_ptr<Result::AddScore> AddScore(int amount, bool ignoreQueue = false);
  std::shared_ptr<Result::AddDice> AddDice(int amount, bool ignoreQueue = false);
  void Undo(const BaseResult& record);

 private:
  ResultQueueManager& queue_;
  int scoreBooster_;
  int stars_ = 0, dice_ = 0;
  std::shared_ptr<TypedGoldMap> typedGold_ = std::make_shared<TypedGoldMap>();
};

// Turns shards into dice while the dice board event runs.
class ShardBar {
 public:
  ShardBar(ResultQueueManager& queue, Chest& chest, int currentShards, int totalShards, int diceReward,
           bool isShown);
  int CurrentShards;

  // None for an amount below 1. A full bar queues its AddDice at once.
  std::shared_ptr<Result::AddShard> AddShard(int amount, bool ignoreQueue = false);
  void Undo(const BaseResult& record);

 private:
  ResultQueueManager& queue_;
  Chest& chest_;
  int totalShards_;
  int diceReward_;
};

}  // namespace Quorvel
