#pragma once

#include "meta/daily/DailyRewardData.h"

namespace Quorvel {

// Only the server's clock opens a day, and nobody gets a reward before his first won level.
bool CanPayDailyReward();
// Pays the reward of the day, if it is still open, and moves the streak on. A missed day begins a new one.
// Whoever has enough keys on its last day gets the chest in the same call. None when nothing was due.
std::shared_ptr<DailyRewardData> ClaimDailyReward();

}  // namespace Quorvel
