#pragma once

#include <unordered_set>

#include "model/cards/Card.h"
#include "model/results/BoardResults.h"
#include "model/results/ResultQueue.h"
#include "model/Tuning.h"

namespace Quorvel {

class Chest;
class Game;
class Stock;

// Cards played without drawing from the stock fill buckets of 4 to 6 cards, and each full one pays a reward.
// A draw empties the current bucket. The score combo runs on over all buckets until the next draw.
class Combo {
 public:
  using Color = ComboColor;
  using Reward = Result::ComboRewardKind;
  static constexpr int NextRewardCountToReport = 2;

  Combo(ResultQueueManager& queue, Game& game, GameConstraints constraints);
  void Init(Stock& stock, Chest& chest);

  // A board card was played, onto a gold-rimmed wildcard or not.
  void Increase(Card& card, bool matchedByWild);
  // The same without queueing the two records: the caller carries them.
  Result::ChainMatch::Combo SilentIncrease(Card& card, bool matchedByWild);
  void Reset();
  void Undo(const BaseResult& record);

  int CurrentScoreCombo() const { return CurrentBucket().ScoreComboCount() + 1; }
  int CurrentComboIndex() const { return static_cast<int>(CurrentBucket().PlayedCards.size()); }
  int CurrentComboLength() const { return CurrentBucket().ComboLength; }
  int StepsTillCombo() const { return CurrentComboLength() - CurrentComboIndex(); }

 private:
  struct Snapshot {
    Combo::Reward Reward;
    int ComboLength;
    int ComboChain;
    int AbsoluteComboChain;
    std::vector<Card*> PlayedCards;
  };
  struct ComboBucket {
    Combo::Reward Reward = Combo::Reward::Star;
    Combo::Reward AdditionalReward = Combo::Reward::Gold;
    int ComboLength = 4;
    int ComboChain = 0;          // stays 0
    int AbsoluteComboChain = 0;  // the score combo of the buckets before
    std::vector<Card*> PlayedCards;
    std::vector<Snapshot> ResetHistory;
    std::unordered_set<int> MatchedbyWildcard;

    ComboBucket(int index, GameConstraints constraints, const std::optional<ComboReward>& reward,
                int scoreBoosterIndex);
    int ScoreComboCount() const { return AbsoluteComboChain + static_cast<int>(PlayedCards.size()); }
    std::vector<Color> PlayedCardColors() const;
    bool IsComplete() const { return static_cast<int>(PlayedCards.size()) == ComboLength; }
    int UsedWildcards() const { return static_cast<int>(MatchedbyWildcard.size()); }
    bool RewardDoubled() const;
  };

  template <class F>
  Result::ChainMatch::Combo SilentIncrease(Card& card, bool matchedByWild, F&& report);
  ComboBucket& CurrentBucket() { return comboBuckets_[bucketPos_]; }
  const ComboBucket& CurrentBucket() const { return comboBuckets_[bucketPos_]; }
  void GetNextBuckets();  // makes those that are missing
  template <class T>
  void FillNextRewards(T& record) const;
  std::shared_ptr<Result::RewardCombo> RewardCombo();
  void ReverseReward(const Result::RewardCombo& record);

  ResultQueueManager& queue_;
  Game& game_;
  GameConstraints constraints_;
  std::vector<ComboBucket> comboBuckets_;  // never shrinks
  std::size_t bucketPos_ = 0;
  Stock* stock_ = nullptr;
  Chest* chest_ = nullptr;
};

}  // namespace Quorvel
