#pragma once

#include "base/CommandDelegate.h"

namespace Quorvel {

// The daily missions, as a new day finds them. Only asked while they may be shown.
class IDailyMissions {
 public:
  virtual ~IDailyMissions() = default;
  virtual void NextDayHasCome() = 0;  // reports the old ones and begins anew
  // Done when their popup has ended. Within the daily gift they hang in its light, without a popup's frame.
  virtual CommandDelegate ShowMissions(bool isWithinDailyPopup = false) = 0;
};

}  // namespace Quorvel
