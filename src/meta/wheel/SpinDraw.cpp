/*
 * Settles a spin before the wheel moves. Of seeds the generator, takes its first number as a
 * percentage and looks for the wedge whose share of the running total holds it. From that index
 * follow the wheel's target angle and a text record of all ranges. IndexOf repeats the lookup for
 * a given number, without a seed.
 */
#include "meta/wheel/SpinDraw.h"

#include "base/Text.h"

namespace Quorvel {
namespace {

struct RewardPossibility {
  float From = 0, To = 0;
};

// Lays the chances end to end: "12.5%" and "30%" give 0 to 12.5 and 12.5 to 42.5. A chance that
// can't be read counts as 0, and its empty range is never hit. The sum is not scaled to 100.
std::vector<RewardPossibility> RangesOf(const std::vector<LuckyWheel::Reward>& rewards) {
  std::vector<RewardPossibility> ranges;
  float sum = 0;
  for (const LuckyWheel::Reward& reward : rewards) {
    std::string chance = reward.possibility;
    std::erase(chance, '%');
    const float from = sum;
    sum += ToNumber<float>(chance).value_or(0);  // with a point on every device
    ranges.emplace_back(from, sum);
  }
  return ranges;
}

// Both ends are open, so a value on a border belongs to neither neighbour.
bool IsHit(const RewardPossibility& range, double value) { return value > range.From && value < range.To; }

}  // namespace

SubtractiveRandom::SubtractiveRandom(std::int32_t seed) {
  // The lowest int has no positive counterpart, so std::abs must not see it.
  const std::int32_t start = seed == std::numeric_limits<std::int32_t>::min() ? most : std::abs(seed);
  std::int32_t last = 161803398 - start, now = 1;
  numbers_[55] = last;
  for (int i = 1; i < 55; ++i) {
    // 21 and 55 share no factor, so the steps 21, 42, 8 and so on fill each place from 1 to 54
    // once. Place 0 stays unused.
    auto& place = numbers_[static_cast<std::size_t>(21 * i % 55)];
    place = now;
    now = last - now;
    if (now < 0) now += most;
    last = place;
  }
  for (int round = 0; round < 4; ++round) {
    for (std::size_t i = 1; i < 56; ++i) {
      // The first numbers may be far below 0: the difference wraps.
      const std::uint32_t difference =
          static_cast<std::uint32_t>(numbers_[i]) - static_cast<std::uint32_t>(numbers_[1 + (i + 30) % 55]);
      numbers_[i] = static_cast<std::int32_t>(difference);
      if (numbers_[i] < 0) numbers_[i] += most;
    }
  }
}

double SubtractiveRandom::NextDouble() {
  next_ = next_ % 55 + 1;
  other_ = other_ % 55 + 1;
  std::int32_t value = numbers_[static_cast<std::size_t>(next_)] - numbers_[static_cast<std::size_t>(other_)];
  // A value equal to most would come out as exactly 1.
  if (value == most) --value;
  if (value < 0) value += most;
  numbers_[static_cast<std::size_t>(next_)] = value;
  return value * (1.0 / most);
}

int SpinDraw::IndexOf(const std::vector<LuckyWheel::Reward>& rewards, double randomValue) {
  // Stays 0 if nothing is hit: with the ranges 0 to 12.5 and 12.5 to 42.5, 20 gives 1, but 80
  // gives 0.
  int index = 0, won = 0;
  for (const RewardPossibility& range : RangesOf(rewards)) {
    if (IsHit(range, randomValue)) won = index;
    ++index;
  }
  return won;
}

SpinDraw SpinDraw::Of(const std::vector<LuckyWheel::Reward>& rewards, std::int32_t seed) {
  SpinDraw draw;
  // Keeps the defaults, and keeps the division by the wedge count away from 0.
  if (rewards.empty()) return draw;
  draw.RandomValue = SubtractiveRandom(seed).NextDouble() * 100;
  draw.WinIndex = IndexOf(rewards, draw.RandomValue);
  const auto jackpot =
      std::ranges::find(rewards, LuckyWheel::WedgeType::White, &LuckyWheel::Reward::wedgeType);
  draw.JackpotIndex = jackpot == rewards.end() ? 0 : static_cast<int>(jackpot - rewards.begin());
  // With eight wedges each takes 45 degrees, so index 3 gives 135.
  draw.TargetAngle = static_cast<float>(360 / static_cast<int>(rewards.size()) * draw.WinIndex);
  const auto ranges = RangesOf(rewards);
  for (std::size_t i = 0; i < rewards.size(); ++i) {
    // Marks the line of the range that was hit, with the decimals cut off. If the draw fell back
    // to the first wedge, no line is marked.
    if (IsHit(ranges[i], draw.RandomValue))
      draw.Record += fmt::format("(WinProb:{}) -> ", static_cast<int>(draw.RandomValue));
    draw.Record += fmt::format("[{}]{}: {}-{}\n", i, rewards[i].bundleId, ranges[i].From, ranges[i].To);
  }
  return draw;
}

}  // namespace Quorvel
