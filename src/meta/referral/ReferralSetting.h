#pragma once

#include "framework/settings/SettingCollections.h"

namespace Quorvel {

// What the player was paid for invitations, and the links that he shares.
struct ReferralSetting : Setting<> {
  using Setting::Setting;

  Setting<int> LastSyncedState{this, Sync::Yes, "lastSyncedState"};  // that the servers know of him
  SettingsDict<Setting<bool>> ClaimedReferredRewards{this, Sync::Yes, "claimedReferredRewards"};
  SettingsDict<Setting<bool>> ClaimedReferrerRewards{this, Sync::Yes, "claimedReferrerRewards"};
  // By state: for so many players he was paid.
  SettingsDict<Setting<int>> ClaimedEndlessReferrerRewards{this, Sync::Yes, "claimedEndlessReferrerRewards"};
  // Short links, by the way they are shared, and for which code, version and address they were made.
  Setting<int> SharingVersion{this, Sync::No, "sharingVersion", -1};
  Setting<std::string> SharingId{this, Sync::No, "sharingId"};
  Setting<std::string> SharingAddress{this, Sync::No, "sharingAddress"};
  SettingsDict<Setting<std::string>> SharingLinks{this, Sync::No, "sharingLinks"};
};

}  // namespace Quorvel
