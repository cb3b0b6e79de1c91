#include "meta/events/WinStreak.h"

#include "base/Types.h"
#include "meta/events/ParsedQuorvelEvents.h"
#include "meta/events/streak/WinStreakPopups.h"
#include "meta/events/WinStreakSetting.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"

namespace Quorvel {

namespace {

WinStreakSetting& Streak() { return *Lookups::Progress().WinStreak; }

}  // namespace

RECORD(RankedReward, winsCount, booster)
RECORD(WinChance, winsCount, normal, hard)
RECORD_OF(WinStreak, QuorvelEvent, streakType, rankedRewards, stepsBackOnLose, winChances)

int WinStreak::GetRankByWinStreak(int winStreak) const {
  for (int rank = static_cast<int>(rankedRewards.size()) - 1; rank >= 0; --rank) {
    if (rankedRewards[static_cast<std::size_t>(rank)].winsCount <= winStreak) return rank;
  }
  return -1;
}

const WinChance* WinStreak::GetWinChanceByTier(int tier) const {
  const WinChance* best = nullptr;
  for (const WinChance& chance : winChances) {
    if (chance.winsCount <= tier && (!best || chance.winsCount > best->winsCount)) best = &chance;
  }
  return best;
}

int WinStreak::TopOfLadder() const {
  int top = 0;
  for (const RankedReward& reward : rankedRewards) top = std::max(top, reward.winsCount);
  return top;
}

std::string WinStreak::GetConfigurableType() const {
  return QuorvelEvent::GetConfigurableType() + "_" + std::string(streakType ? NameOf(*streakType) : "");
}

const ClassInfo* WinStreak::GetEntryPopupType() const {
  if (!streakType) return nullptr;
  return *streakType == WinStreakType::Juggling ? &PopupWinStreakJuggling::StaticClass()
                                                : &PopupWinStreakFlyHigh::StaticClass();
}

bool WinStreak::IsValid() const {
  return type && !rankedRewards.empty() && std::ranges::all_of(rankedRewards, [](const RankedReward& reward) {
           return reward.booster.has_value();
         });
}

// --- the player's

bool IsWinStreakActive() { return IsEventActive(Streak()); }

std::optional<WinChance> IsWinStreakActiveForWinChance() {
  const auto event = GetActiveEvent<WinStreak>(Streak());
  if (!event || event->GetRankByWinStreak(Streak().CurrentWinStreak.Value()) < 0) return std::nullopt;
  const WinChance* chance = event->GetWinChanceByTier(Streak().CurrentWinChanceTier.Value());
  return chance ? std::optional(*chance) : std::nullopt;
}

std::optional<std::vector<RankedReward>> IsWinStreakActiveForRewards() {
  const auto event = GetActiveEvent<WinStreak>(Streak());
  if (!event) return std::nullopt;
  const int rank = event->GetRankByWinStreak(Streak().CurrentWinStreak.Value());
  return std::vector(event->rankedRewards.begin(), event->rankedRewards.begin() + (rank + 1));
}

bool UpdateWinStreak(bool isWon) {
  const auto event = GetActiveEvent<WinStreak>(Streak());
  if (!event) return false;
  const int wins = Streak().CurrentWinStreak.Value();
  if (isWon) {
    const int next = event->GetRankByWinStreak(wins + 1);
    const bool isTop = next == static_cast<int>(event->rankedRewards.size()) - 1;
    Streak().Win(next > event->GetRankByWinStreak(wins) ||
                 (event->streakType == WinStreakType::FlyingHigh && !isTop));
  } else {
    Streak().Lost(event->stepsBackOnLose ? std::max(0, wins - *event->stepsBackOnLose) : 0, false);
  }
  return true;
}

}  // namespace Quorvel
