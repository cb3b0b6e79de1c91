#pragma once

#include "framework/settings/SettingCollections.h"
#include "meta/events/EventSetting.h"

namespace Quorvel {

class LuckyWheel;

// What the player has of one wheel. Its next prize follows from the seed, which is saved: closing and opening
// it changes nothing.
class LuckyWheelSetting : public EventSetting {
 public:
  LuckyWheelSetting() : EventSetting(EventTypes::LuckyWheel) {}

  Setting<int> CurrentSeed{this, Sync::Yes, "currentSeed"};  // from 0 to 9999
  Setting<int> WheelAsset{this, Sync::Yes, "iconType"};

  std::shared_ptr<const LuckyWheel> CurrentConfig() const;  // none while it doesn't run
  std::int32_t GetSeed(int index) const;
  void ResetReward();  // when a prize was booked

  void Activate(const ConfigurableItem& event, Placements placement, const std::string& reason) override;
  void Deactivate(const ConfigurableItem& event, Placements placement, const std::string& reason) override;
  // Only once its pictures are on the device; it fetches them.
  bool CanShowConfigurable(const ConfigurableItem& event) override;
  void OnSpinButton(bool start) { Report(start ? "SpinWheelButtonSpin" : "SpinWheelButtonStop"); }
  void RecordRewards(const std::string& rewardsRecord, const std::string& winBundle, float randomValue);
  void ClaimSpin(const std::string& bundleId, int newAmount);
  void GiveSpin(int value, int newAmount);

 private:
  void Report(const char* name, const Entries& additional = {}) { UpdateEventState({}, name, additional); }
};

// By the wheels' numbers.
class LuckyWheelsSetting : public SettingsDict<LuckyWheelSetting> {
 public:
  LuckyWheelsSetting(Setting<>* owner, Sync sync, std::string_view name)
      : SettingsDict<LuckyWheelSetting>(owner, sync, name) {}
};

}  // namespace Quorvel
