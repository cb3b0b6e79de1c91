#include "meta/boardgame/Rolls.h"

#include <numeric>

#include "base/Contains.h"
#include "core/extension/GenericEnumerableExtension.h"

namespace Quorvel {
namespace {

constexpr int highest = 6;

// Ways from one tile to the end, or to the tile before it, which begins the board anew.
std::vector<Rolls::Lap> LapsTo(const Rolls::Board& board, int from, int token, bool wins) {
  std::vector<Rolls::Lap> laps;
  const int last = wins ? board.Last : board.Last - 1;
  const int shortest = board.Last - board.FirstFinish + (wins ? 1 : 0);
  for (int jump = std::max(shortest, 1); jump <= highest; ++jump) {
    if (last - jump < token) continue;
    Rolls::Lap lap{.minLastRoll = wins ? jump : jump + board.FirstFinish - last, .maxLastRoll = jump};
    for (int way = last - jump - from; way > 0; way -= highest) lap.rolls.push_back(std::min(way, highest));
    laps.push_back(std::move(lap));
  }
  return laps;
}

int ThrowsOf(const std::vector<Rolls::Lap>& laps) {
  return std::accumulate(laps.begin(), laps.end(), 0,
                         [](int sum, const Rolls::Lap& lap) { return sum + lap.Throws(); });
}

// Laps in which no value comes twice count most.
double VarietyOf(const std::vector<Rolls::Lap>& laps) {
  double sum = 0;
  for (const Rolls::Lap& lap : laps) {
    std::map<int, int> counts{{lap.minLastRoll, 1}};
    for (const int roll : lap.rolls) ++counts[roll];
    for (const auto& [_, count] : counts) sum += 1.0 / count;
  }
  return sum / static_cast<double>(laps.size());
}

}  // namespace

bool Rolls::Lap::Split(Random& random) {
  std::vector<int> larger;
  std::ranges::copy_if(rolls, std::back_inserter(larger), [](int roll) { return roll > 1; });
  if (larger.empty()) return false;
  const int whole = Extension::RandomElement(larger, random);
  const int part = random.Next(1, whole);
  rolls.erase(std::ranges::find(rolls, whole));
  rolls.insert(rolls.end(), {part, whole - part});
  return true;
}

void Rolls::Lap::Rebalnce() {
  const int sum = std::accumulate(rolls.begin(), rolls.end(), 0);
  std::ranges::fill(rolls, 1);
  for (int rest = sum - static_cast<int>(rolls.size()); rest > 0; --rest) {
    // The smallest one whose next value nobody has yet.
    auto best = rolls.end();
    for (auto roll = rolls.begin(); roll != rolls.end(); ++roll) {
      const bool isNew = *roll < highest && !Contains(rolls, *roll + 1);
      if (isNew && (best == rolls.end() || *roll < *best)) best = roll;
    }
    if (best == rolls.end()) {
      std::ranges::sort(rolls);
      best = rolls.begin();
    }
    ++*best;
  }
}

int Rolls::GetNextRolls(const Board& board, int currentTileIndex) {
  constexpr int most = 100;  // whatever a server asks for
  const int rolled = std::max(board.Rolled, 0);
  const int first = std::max(std::clamp(board.MinRolls, 0, most) - rolled, 1);
  const int last = std::clamp(board.MaxRolls, 0, most) - rolled;
  std::vector<int> counts(static_cast<std::size_t>(std::max(last - first + 1, 0)));
  std::iota(counts.begin(), counts.end(), first);
  Extension::Shuffle(counts, random_);
  for (int count = 1; count <= 20; ++count) counts.push_back(count);  // whatever can still be done
  for (const int count : counts) {
    if (const auto plan = Search(board, currentTileIndex, count)) return NextRoll(plan->front());
  }
  return random_.Next(1, highest + 1);
}

std::optional<Rolls::Plan> Rolls::Search(const Board& board, int token, int rolls) {
  std::vector<Plan> plans;
  const auto stopsHere = LapsTo(board, token, token, false), winsHere = LapsTo(board, token, token, true);
  const auto stopsAnew = LapsTo(board, 0, token, false), winsAnew = LapsTo(board, 0, token, true);
  if (!stopsHere.empty() && !winsAnew.empty()) {
    Plan laps{stopsHere.front(), winsAnew.front()};
    for (int i = 0; i <= rolls && ThrowsOf(laps) <= rolls; ++i) {
      if (auto plan = Fit(laps, rolls)) plans.push_back(std::move(*plan));
      if (stopsAnew.empty()) break;
      laps.insert(laps.begin() + 1, stopsAnew.front());
    }
  }
  for (Lap lap : winsHere) {
    while (lap.Throws() < rolls && lap.Split(random_)) {
    }
    if (lap.Throws() == rolls) plans.push_back({lap});
  }
  if (plans.empty()) return std::nullopt;
  for (Plan& plan : plans) {
    for (Lap& lap : plan) lap.Rebalnce();
  }
  return *std::ranges::max_element(plans, {}, VarietyOf);
}

std::optional<Rolls::Plan> Rolls::Fit(Plan laps, int rolls) {
  for (bool hasSplit = true; hasSplit;) {
    hasSplit = false;
    for (Lap& lap : laps) {
      if (ThrowsOf(laps) == rolls) return laps;
      hasSplit |= lap.Split(random_);
    }
  }
  return ThrowsOf(laps) == rolls ? std::optional(laps) : std::nullopt;
}

int Rolls::NextRoll(const Lap& lap) {
  if (lap.rolls.empty()) {
    lastRoll_ = random_.Next(lap.minLastRoll, std::max(lap.maxLastRoll, lap.minLastRoll) + 1);
    return *lastRoll_;
  }
  std::vector<int> others;
  std::ranges::copy_if(lap.rolls, std::back_inserter(others), [this](int roll) { return roll != lastRoll_; });
  lastRoll_ = Extension::RandomElement(others.empty() ? lap.rolls : others, random_);
  return *lastRoll_;
}

}  // namespace Quorvel
