#pragma once

#include "framework/settings/Setting.h"

namespace Quorvel {

// Until when something rests, and how often it did. Its users decide how long.
struct CooldownSetting : Setting<> {
  using Setting::Setting;
  Setting<std::int64_t> CooldownUntilTimestamp{this, Sync::Yes, "cooldownUntilTimestamp",
                                               -1};  // ticks since year 1
  Setting<int> CooldownIndex{this, Sync::Yes, "cooldownIndex"};
};

}  // namespace Quorvel
