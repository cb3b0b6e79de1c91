#pragma once

#include "base/CommandDelegate.h"

namespace Quorvel {

// The daily missions, as a new day finds them.
class IDailyMissions {
 public:
  virtual ~IDailyMissions() = default;
  static IDailyMissions* Current();   // none while they can't be shown, or no album takes their packs
  virtual void NextDayHasCome() = 0;  // reports the old ones and begins anew
  // Done when their popup has ended. Within the daily gift they hang in its light, without a popup's frame.
  virtual CommandDelegate ShowMissions(bool isWithinDailyPopup = false) = 0;
};

}  // namespace Quorvel
