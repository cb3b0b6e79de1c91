#include "meta/events/WinStreak.h"

#include "base/Types.h"
#include "meta/events/streak/WinStreakPopups.h"

namespace Quorvel {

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

}  // namespace Quorvel
