#pragma once

#include "core/types/Bundle.h"
#include "presentation/popups/PopupBaseData.h"

namespace Quorvel {

// What today's reward brought, which the wallet holds already.
struct DailyRewardData : PopupBaseData {
  std::string headerText;
  int streakClaims = 0;  // the day that was paid, from 0
  int streakId = -1;     // without a streak only the bundle counts
  int streakKeysToCollect = 0;
  int keysAcquired = 0;  // today's included
  std::optional<Bundle> receivedBundle;
  std::optional<Bundle> finalReward;  // of the chest that today's key has opened
};

}  // namespace Quorvel
