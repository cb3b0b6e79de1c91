/*
 * Keeps the level's score, chest and shard bar and describes their changes in records. The adding
 * methods change a total, write what was added into a record and hand that back; the Undo methods
 * of Chest and ShardBar read the same record to take the amount off again and queue a reverse one.
 * Chest compares its totals with the record, so gold and stars must be undone newest first. A full
 * shard bar pays dice into the chest, where they are undone through their own AddDice record.
 */
#include "model/Counters.h"

#include "core/Assert.h"
#include "model/definitions/GameDefinition.h"

namespace Quorvel {

Score::Score(const ScoreDefinition* definition) {
  if (!definition) return;
  const int one = definition->OneStarScore, three = definition->ThreeStarScore;
  // Two stars lie halfway: 20 and 45 give 32. The sum is made in 64 bits, since two large ints
  // could overflow.
  starScores_ = {one, static_cast<int>((static_cast<std::int64_t>(one) + three) / 2), three};
}

std::shared_ptr<Result::IncreaseScore> Score::IncreaseScore(int amount) {
  CurrentScore += amount;
  auto record = std::make_shared<Result::IncreaseScore>();
  record->Score = CurrentScorePct();
  record->Stars = Stars();
  return record;
}
// Without a definition the thresholds stay 0, so a score of 0 already has all three.
std::array<bool, 3> Score::Stars() const {
  return {CurrentScore >= starScores_[0], CurrentScore >= starScores_[1], CurrentScore >= starScores_[2]};
}
float Score::CurrentScorePct() const {
  return static_cast<float>(CurrentScore) / static_cast<float>(starScores_[2]);
}

Chest::Chest(ResultQueueManager& queue, int scoreBooster) : queue_(queue), scoreBooster_(scoreBooster) {
  queue_.Add(std::make_shared<Result::InitChest>());
}

int Chest::Gold() const {
  int sum = 0;
  for (const auto& [type, amount] : *typedGold_) sum += amount;
  return sum;
}

std::shared_ptr<Result::AddGold> Chest::AddGold(ChestGoldType type, int amount, bool ignoreQueue) {
  auto record = std::make_shared<Result::AddGold>();
  record->addedType = type;
  // The record keeps the multiplied amount, so Undo can subtract it as it stands: 200 with a
  // booster of 2 is 400 both ways.
  record->addedGold = amount * scoreBooster_;
  (*typedGold_)[type] += record->addedGold;
  record->totalGold = Gold();
  if (!ignoreQueue) queue_.Add(record);
  return record;
}
std::shared_ptr<Result::AddScore> Chest::AddScore(int amount, bool ignoreQueue) {
  auto record = std::make_shared<Result::AddScore>();
  record->addedScore = amount * scoreBooster_;
  record->totalScore = stars_ += record->addedScore;
  if (!ignoreQueue) queue_.Add(record);
  return record;
}
std::shared_ptr<Result::AddDice> Chest::AddDice(int amount, bool ignoreQueue) {
  auto record = std::make_shared<Result::AddDice>();
  record->addedDice = amount;
  dice_ += amount;
  if (!ignoreQueue) queue_.Add(record);
  return record;
}

void Chest::Undo(const BaseResult& record) {
  if (const auto* gold = Cast<Result::AddGold>(&record)) {
    // The record holds the sum over all types right after its gold came in, so gold added since
    // and not yet undone shows up here.
    Assert::AreEqual(gold->totalGold, Gold(), "totalGold");
    Assert::IsTrue(Gold() >= gold->addedGold, "Gold >= addedGold");
    (*typedGold_)[gold->addedType] -= gold->addedGold;
    auto reverse = std::make_shared<Result::ReverseAddGold>();
    reverse->totalGold = Gold();
    reverse->removedType = gold->addedType;
    reverse->removedGold = gold->addedGold;
    queue_.Add(reverse);
  } else if (const auto* score = Cast<Result::AddScore>(&record)) {
    Assert::AreEqual(score->totalScore, stars_, "totalScore");
    Assert::IsTrue(stars_ >= score->addedScore, "stars >= addedScore");
    auto reverse = std::make_shared<Result::ReverseAddScore>();
    reverse->removedScore = score->addedScore;
    reverse->totalScore = stars_ -= score->addedScore;
    queue_.Add(reverse);
  } else if (const auto* dice = Cast<Result::AddDice>(&record)) {
    dice_ -= dice->addedDice;
    auto reverse = std::make_shared<Result::ReverseAddDice>();
    reverse->removedDice = dice->addedDice;
    queue_.Add(reverse);
  }
}

ShardBar::ShardBar(ResultQueueManager& queue, Chest& chest, int currentShards, int totalShards,
                   int diceReward, bool isShown)
    : CurrentShards(currentShards),
      queue_(queue),
      chest_(chest),
      totalShards_(totalShards),
      diceReward_(diceReward) {
  if (!isShown) return;
  auto record = std::make_shared<Result::InitShardBar>();
  record->totalShard = totalShards;
  record->currentShard = currentShards;
  record->isActive = true;
  queue_.Add(record);
}

std::shared_ptr<Result::AddShard> ShardBar::AddShard(int amount, bool ignoreQueue) {
  if (amount < 1) return nullptr;
  auto record = std::make_shared<Result::AddShard>();
  record->prevShard = CurrentShards;
  record->shardsToAdd = amount;
  const int shards = CurrentShards += amount;
  // With 8 of 10 shards, 5 more make 13: one bar is paid and 3 stay.
  if (shards >= totalShards_) {
    // The division needs a bar of at least one shard; a total of 0 counts as one bar instead of
    // dividing by zero.
    const int bars = shards > totalShards_ && totalShards_ >= 1 ? shards / totalShards_ : 1;
    CurrentShards -= totalShards_;  // once, however many bars they fill
    record->isCompleted = true;
    // Queued even with ignoreQueue set, and ahead of the shard record.
    record->rewardResult = chest_.AddDice(diceReward_ * bars);
  }
  record->currentShard = CurrentShards;
  if (!ignoreQueue) queue_.Add(record);
  return record;
}

void ShardBar::Undo(const BaseResult& record) {
  const auto* shard = Cast<Result::AddShard>(&record);
  if (!shard) return;
  // Going back to prevShard covers both the amount added and the bar taken off.
  CurrentShards = shard->prevShard;
  auto reverse = std::make_shared<Result::ReverseAddShard>();
  reverse->currentShard = CurrentShards;
  queue_.Add(reverse);
}

}  // namespace Quorvel
