#pragma once

#include "framework/settings/Setting.h"

namespace Quorvel {

// The chest that fills with the stars of won levels.
struct StarChestSetting : Setting<> {
  using Setting::Setting;

  Setting<int> MinLevel{this, Sync::Yes, "minLevel"};  // the level index at the last opening
  Setting<int> Stars{this, Sync::Yes, "stars"};        // collected towards the current chest
};

}  // namespace Quorvel
