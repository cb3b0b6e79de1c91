/*
 * Counts cards played in a row into buckets and pays a reward for each full one. Buckets are
 * rolled ahead of time and kept in a list, with bucketPos_ marking the current one; completing a
 * bucket moves the position on and undoing the reward moves it back, so the same rewards come
 * again. Increase and Reset change the current bucket and leave a record, which Undo later reads
 * to reverse the step. Records must be undone newest first, and Init must run before a bucket can
 * fill, as rewards go to the stock and the chest.
 */
#include "model/Combo.h"

#include "core/Assert.h"
#include "core/extension/GenericEnumerableExtension.h"
#include "model/Game.h"

namespace Quorvel {
namespace {

using Kind = Combo::Reward;

// A list with fewer entries than there are buckets holds its last chance for the rest. An empty one misses.
bool Hits(const ComboReward::Chances& chances, int index) {
  if (!chances || chances->empty()) return false;
  const auto entry = std::min(static_cast<std::size_t>(index), chances->size() - 1);
  return Extension::Rand().NextDouble() <= (*chances)[entry];
}

Kind ChooseKind(int index, const std::optional<ComboReward>& reward, int scoreBoosterIndex) {
  const ComboReward::Chances none;
  const ComboReward::Chances *four = &none, *five = &none;
  if (reward) {
    four = scoreBoosterIndex == 1   ? &reward->probabilitiesByIndex4_boost2
           : scoreBoosterIndex == 2 ? &reward->probabilitiesByIndex4_boost3
                                    : &reward->probabilitiesByIndex4;
    five = scoreBoosterIndex == 1   ? &reward->probabilitiesByIndex5_boost2
           : scoreBoosterIndex == 2 ? &reward->probabilitiesByIndex5_boost3
                                    : &reward->probabilitiesByIndex5;
  }
  // Gold has the value 0, so from the second bucket on it can't be drawn here.
  if (!*four && !*five) return static_cast<Kind>(Extension::Rand().Next(index == 0 ? 0 : 1, 3));
  // The extra card is rolled only after gold has missed. With chances of 0.5 and 0.4 it comes in
  // 0.5 * 0.4 = 20% of cases, and the wildcard takes the other 30%.
  if (Hits(*four, index)) return Kind::Gold;
  return Hits(*five, index) ? Kind::ExtraCard : Kind::Wildcard;
}

// Four cards give gold, five a card, six a wildcard.
constexpr int LengthOf(Kind kind) { return 4 + static_cast<int>(kind); }
constexpr Kind KindOf(int length) { return static_cast<Kind>(length - 4); }

}  // namespace

Combo::ComboBucket::ComboBucket(int index, GameConstraints constraints,
                                const std::optional<ComboReward>& reward, int scoreBoosterIndex)
    : ComboLength(LengthOf(ChooseKind(index, reward, scoreBoosterIndex))) {
  // Replaces the rolled length: the first two buckets take 4 cards and give gold, later ones take
  // 5 and give a card. The reward is derived from the final length, which keeps the two in step.
  if (Has(constraints, GameConstraints::ForcedFixedCombos)) ComboLength = index < 2 ? 4 : 5;
  AdditionalReward = KindOf(ComboLength);
}

std::vector<ComboColor> Combo::ComboBucket::PlayedCardColors() const {
  std::vector<Color> colors;
  for (const Card* card : PlayedCards) colors.push_back(card->GetComboColor());
  return colors;
}

bool Combo::ComboBucket::RewardDoubled() const {
  // Wild cards fit either color: red, wild, red doubles the reward; red, wild, black does not.
  const auto all = [this](Color color) {
    return std::ranges::all_of(PlayedCards, [&](const Card* card) {
      const Color played = card->GetComboColor();
      return played == color || played == Color::Wild;
    });
  };
  return all(Color::Red) || all(Color::Black);
}

Combo::Combo(ResultQueueManager& queue, Game& game, GameConstraints constraints)
    : queue_(queue), game_(game), constraints_(constraints) {
  // Reads the reward table and the booster index from the game, so the game must have set both
  // before it makes its combo.
  GetNextBuckets();
  auto record = std::make_shared<Result::InitCombo>();
  FillNextRewards(*record);
  record->ComboLength = CurrentBucket().ComboLength;
  queue_.Add(record);
}

void Combo::Init(Stock& stock, Chest& chest) {
  stock_ = &stock;
  chest_ = &chest;
}

// At position 0 this makes buckets 0 and 1, at position 1 it adds bucket 2; after an undo none is
// missing, so none is rolled anew. Growing the list can move its buckets, so references taken
// before the call may dangle.
void Combo::GetNextBuckets() {
  while (comboBuckets_.size() < bucketPos_ + NextRewardCountToReport) {
    comboBuckets_.emplace_back(static_cast<int>(comboBuckets_.size()), constraints_, game_.ComboReward,
                               game_.ScoreBoosterIndex());
  }
}

template <class T>
void Combo::FillNextRewards(T& record) const {
  for (std::size_t i = bucketPos_; i < bucketPos_ + NextRewardCountToReport; ++i) {
    record.NextRewards.push_back(comboBuckets_[i].Reward);
    record.NextAdditionalRewards.push_back(comboBuckets_[i].AdditionalReward);
  }
}

void Combo::Increase(Card& card, bool matchedByWild) {
  SilentIncrease(card, matchedByWild, [&](const auto& record) { queue_.Add(record); });
}

Result::ChainMatch::Combo Combo::SilentIncrease(Card& card, bool matchedByWild) {
  return SilentIncrease(card, matchedByWild, [](const auto&) {});
}

template <class F>
Result::ChainMatch::Combo Combo::SilentIncrease(Card& card, bool matchedByWild, F&& report) {
  const bool hasRewards = !Has(constraints_, GameConstraints::NoComboReward);
  ComboBucket& bucket = CurrentBucket();
  // With NoComboReward the bucket is not paid out and may grow past its length, hence no check.
  if (hasRewards) Assert::IsFalse(bucket.IsComplete(), "PlayedCards.Count < ComboLength");
  bucket.PlayedCards.push_back(&card);
  if (matchedByWild) bucket.MatchedbyWildcard.insert(card.Id);

  Result::ChainMatch::Combo records;
  records.increase = std::make_shared<Result::IncreaseCombo>();
  records.increase->CardColor = card.GetComboColor();
  records.increase->NextIndex = CurrentComboIndex();
  report(records.increase);
  if (bucket.IsComplete() && hasRewards) {
    // Can move the buckets in memory, so the reference above must not be used after this line.
    records.reward = RewardCombo();
    report(records.reward);
  }
  return records;
}

std::shared_ptr<Result::RewardCombo> Combo::RewardCombo() {
  const std::size_t completed = bucketPos_++;
  GetNextBuckets();
  const ComboBucket& bucket = comboBuckets_[completed];
  // The score combo runs on: a bucket of 4 after 5 earlier cards hands on 9.
  CurrentBucket().AbsoluteComboChain = bucket.ScoreComboCount();

  auto record = std::make_shared<Result::RewardCombo>();
  auto& missions = *game_.LocalMissionsCounter;
  // The chest queues its own record ahead of this one, also when the caller asked for a silent
  // increase.
  record->RewardResult = chest_->AddScore(1);
  ++missions.ComboStar;
  if (bucket.AdditionalReward == Reward::ExtraCard) {
    record->AdditionalRewardResult = stock_->AddComboPlaceholderCards(1);
    ++missions.ComboCard;
  } else if (bucket.AdditionalReward == Reward::Wildcard) {
    record->AdditionalRewardResult = stock_->AddComboWildCards(1, {});
    ++missions.ComboWildcard;
  }
  record->Reward = bucket.Reward;
  record->AdditionalReward = bucket.AdditionalReward;
  record->DoubleReward = bucket.RewardDoubled();
  FillNextRewards(*record);
  record->NextComboLength = CurrentComboLength();
  record->ComboChainCount = CurrentBucket().ComboChain;
  record->UsedWildcards = bucket.UsedWildcards();
  record->ComboLength = bucket.ComboLength;
  record->ComboIndex = static_cast<int>(completed);
  return record;
}

void Combo::Reset() {
  ComboBucket& bucket = CurrentBucket();
  // Pushed even when the bucket is empty, so that each ResetCombo record has a snapshot to go back
  // to.
  bucket.ResetHistory.push_back(
      {bucket.Reward, bucket.ComboLength, bucket.ComboChain, bucket.AbsoluteComboChain, bucket.PlayedCards});
  bucket.ComboChain = bucket.AbsoluteComboChain = 0;
  bucket.PlayedCards.clear();
  queue_.Add(std::make_shared<Result::ResetCombo>());
}

void Combo::Undo(const BaseResult& record) {
  ComboBucket& bucket = CurrentBucket();
  if (Is<Result::ResetCombo>(record)) {
    Assert::IsFalse(bucket.ResetHistory.empty(), "ResetHistory.Any()");
    if (bucket.ResetHistory.empty()) return;
    Snapshot& snapshot = bucket.ResetHistory.back();
    bucket.Reward = snapshot.Reward;
    bucket.ComboLength = snapshot.ComboLength;
    bucket.ComboChain = snapshot.ComboChain;
    bucket.AbsoluteComboChain = snapshot.AbsoluteComboChain;
    bucket.PlayedCards = std::move(snapshot.PlayedCards);
    bucket.ResetHistory.pop_back();
    auto reverse = std::make_shared<Result::ReverseResetCombo>();
    reverse->CardColors = bucket.PlayedCardColors();
    reverse->ComboChainCount = bucket.ComboChain;
    queue_.Add(reverse);
  } else if (Is<Result::IncreaseCombo>(record)) {
    Assert::IsFalse(bucket.PlayedCards.empty(), "PlayedCards.Count > 0");
    if (bucket.PlayedCards.empty()) return;
    bucket.MatchedbyWildcard.erase(bucket.PlayedCards.back()->Id);
    bucket.PlayedCards.pop_back();
    auto reverse = std::make_shared<Result::ReverseIncreaseCombo>();
    reverse->CardColors = bucket.PlayedCardColors();
    queue_.Add(reverse);
  } else if (const auto* reward = Cast<Result::RewardCombo>(&record)) {
    ReverseReward(*reward);
  }
}

// The star comes back through the chest's own record.
void Combo::ReverseReward(const Result::RewardCombo& record) {
  Assert::IsTrue(bucketPos_ > 0, "bucketPos > 0");
  if (bucketPos_ == 0) return;
  // The bucket being left is emptied but stays in the list. Its AbsoluteComboChain is set again
  // when the earlier bucket is completed once more.
  CurrentBucket().PlayedCards.clear();
  CurrentBucket().ComboChain = 0;
  --bucketPos_;
  const ComboBucket& bucket = CurrentBucket();
  // The card that filled it is still in; undoing its IncreaseCombo record takes it out.
  Assert::IsTrue(bucket.IsComplete(), "CurrentBucket.IsComplete");

  auto reverse = std::make_shared<Result::ReverseRewardCombo>();
  // A gold bucket has no additional result, so the cast gives none and the stock is left alone.
  if (const auto cards = Cast<Result::AddComboCards>(record.AdditionalRewardResult)) {
    reverse->AdditionalCardsResult = Stock::GetReverseRewardCards(*cards);
    stock_->Undo(*cards);
  }
  auto& missions = *game_.LocalMissionsCounter;
  --missions.ComboStar;
  if (bucket.AdditionalReward == Reward::ExtraCard) --missions.ComboCard;
  if (bucket.AdditionalReward == Reward::Wildcard) --missions.ComboWildcard;

  reverse->RewardToRevoke = bucket.Reward;
  reverse->AdditionalRewardToRevoke = bucket.AdditionalReward;
  reverse->RewardToRevokeWasDoubled = bucket.RewardDoubled();
  // The position is already back, so the list starts with the reopened bucket itself.
  FillNextRewards(*reverse);
  reverse->ComboLength = bucket.ComboLength;
  reverse->ComboChainCount = bucket.ComboChain;
  queue_.Add(reverse);
}

}  // namespace Quorvel
