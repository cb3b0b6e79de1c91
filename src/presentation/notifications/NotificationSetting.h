#pragma once

#include "core/DateTime.h"
#include "core/extension/DateTimeExtension.h"
#include "framework/settings/SettingCollections.h"

namespace Quorvel {

// What a notification brings to those who open the game after it has come.
class NotificationSetting : public IndexedSetting {
 public:
  const std::string& PopupLink() const { return popupLink_.Value(); }
  DateTime Claimtimestamp() const { return Extension::ToDateTime(claimTimestamp_.Value()); }
  bool ClearOnNewSession() const { return clearOnNewSession_.Value(); }
  void UpdateData(std::string popupLink, DateTime claimedTime, bool clearOnNewSession) {
    popupLink_.SetValue(std::move(popupLink));
    claimTimestamp_.SetValue(Extension::ToUnixMS(claimedTime));
    clearOnNewSession_.SetValue(clearOnNewSession);
  }

 private:
  Setting<std::string> popupLink_{this, Sync::Yes, "popupLink"};
  Setting<std::int64_t> claimTimestamp_{this, Sync::Yes, "claimTimestamp "};  // stored with that blank
  Setting<bool> clearOnNewSession_{this, Sync::Yes, "clearOnNewSession", true};
};

}  // namespace Quorvel
