#pragma once

#include <optional>
#include <string>

#include "core/types/Tracking.h"
#include "framework/settings/Setting.h"

namespace Quorvel {

// When the game explains why it wants to.
enum class IdfaPlacement { None, OnAppStart, BeforeRewardedAd, AfterRewardedAd };

// What that explanation may offer.
enum class PlatformContentStates { FullyAllowed, LiteAllowed, NotAllowed };

struct IdfaCooldown {
  int levels = 0;                                 // between two showings
  IdfaPlacement placement = IdfaPlacement::None;  // of all but the first
};

struct IdfaConfiguration {
  std::optional<PlatformContentStates> platformContentState;  // absent: not allowed
  std::string incentivizedBundleId;                           // for those who agree
  IdfaPlacement initialPlacement = IdfaPlacement::None;
  std::optional<IdfaCooldown> cooldown;
};

struct IdfaSetting : Setting<> {
  using Setting::Setting;

  Setting<int> TrackingStatus{this, Sync::No, "trackingStatus"};
  Setting<int> ReminderCount{this, Sync::No, "reminderCount", -1};  // -1: never shown
  Setting<int> NextReminderAtLevel{this, Sync::No, "nextReminderAtLevel"};
  Setting<std::string> RewardBundleId{this, Sync::No, "rewardBundleId"};
  Setting<bool> RewardCollected{this, Sync::Yes, "rewardCollected"};
  Setting<std::string> TempPlacement{this, Sync::No, "tempPlacement"};
};

}  // namespace Quorvel
