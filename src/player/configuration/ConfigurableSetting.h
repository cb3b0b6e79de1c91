#pragma once

#include "core/DateTime.h"
#include "framework/settings/CooldownSetting.h"
#include "framework/settings/SettingCollections.h"
#include "player/configuration/QuorvelConfigurable.h"

namespace Quorvel {

// What the player has done with a configured item: whether he got it and when, and until when its popup
// rests.
class ConfigurableSetting : public IndexedSetting {
 public:
  using IndexedSetting::IndexedSetting;

  CooldownSetting PopupCooldown{this, Sync::Yes, "popupCooldown"};
  Setting<std::string> Id{this, Sync::Yes, "id"};  // of the item; empty while it is bound to none
  Setting<bool> IsConfigurableActive{this, Sync::Yes, "isConfigurableActive"};
  Setting<std::string> CurrentConfigurableSubId{this, Sync::Yes, "currentConfigurableSubId"};  // shown last
  Setting<int> NumericId{this, Sync::Yes, "numericId", -1};
  // UTC milliseconds; 0 before it was started.
  Setting<std::int64_t> StartedTimestamp{this, Sync::Yes, "startedTimestamp"};
  Setting<std::string> ImpressionId{this, Sync::Yes, "impressionId"};
  Setting<std::int64_t> NextReminderTime{this, Sync::Yes, "reminderTimestamp"};

  virtual bool IsInCooldown() const;
  std::optional<DateTime> CooldownUntilDateTime() const;
  virtual bool IsAssigned() const { return !Id.Value().empty(); }
  virtual void Assign(const ConfigurableItem& item);
  virtual void Activate(const ConfigurableItem& item, Placements placement, const std::string& reason);
  virtual void Deactivate(const ConfigurableItem& item, Placements placement, const std::string& reason);
  // When its popup is about to show: begins the next cooldown.
  virtual void UpdateConfigurable(const ConfigurableItem& item);
  // Whether its popup may show now. The first question of an item with a start cooldown begins that one.
  virtual bool CanShowConfigurable(const ConfigurableItem& item);
  virtual bool CanDisableConfigurable(const ConfigurableItem& item) const;
  virtual bool IsInsideDateRange(const ConfigurableItem& item) const;
  // Whether a clock far ahead of its time has started it: it would stay until then.
  bool IsFromLater() const;
  // With `previewActivation` as if the player got it now.
  virtual std::int64_t GetEndTimestamp(const ConfigurableItem& item, bool previewActivation) const;
  void GenerateImpressionId();  // unless there is one
  virtual void UpdateReminderTime(const ConfigurableItem& item);
  virtual bool CanShowReminder(Placements placement) const;
};

}  // namespace Quorvel
