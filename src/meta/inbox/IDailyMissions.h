#pragma once

#include "base/CommandDelegate.h"

namespace Quorvel {

// The daily missions, as a new day finds them. Only asked while they may be shown.
class IDailyMissions {
 public:
  virtual ~IDailyMissions() = default;
  virtual void NextDayHasCome() = 0;           // reports the old ones and begins anew
  virtual CommandDelegate ShowMissions() = 0;  // done when their popup has ended
};

}  // namespace Quorvel
