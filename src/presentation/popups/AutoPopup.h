#pragma once

#include "player/configuration/ConfigurableSetting.h"
#include "presentation/popups/PopupBaseData.h"

namespace Quorvel {

struct AutoPopupStartConditionData {
  std::optional<int> reachedLevelNumber;
  std::optional<bool> hasClub, hasClubsAccess, hasClubChestAccess;
};

// A popup that the configuration lets show at certain moments. Its id names the kind of popup.
struct AutoPopup : QuorvelConfigurable<AutoPopupStartConditionData> {};

struct AutoPopupData : PopupBaseData {
  explicit AutoPopupData(std::shared_ptr<const AutoPopup> popup) : autoPopup(std::move(popup)) {}
  std::shared_ptr<const AutoPopup> autoPopup;
};

// What the player has seen of one.
class AutoPopupSetting : public ConfigurableSetting {
 public:
  using ConfigurableSetting::ConfigurableSetting;
  bool CanShowConfigurable(const ConfigurableItem& item) override;
};

class AutoPopupsSetting : public Setting<> {
 public:
  using Setting::Setting;
  AutoPopupSetting& Item(std::string_view id) { return popups_[id]; }

 private:
  SettingsDict<AutoPopupSetting> popups_{this, Sync::Yes, "popups"};
};

}  // namespace Quorvel
