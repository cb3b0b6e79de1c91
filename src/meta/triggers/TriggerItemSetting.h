#pragma once

#include "meta/triggers/TriggerConfigurable.h"
#include "player/configuration/ConfigurableSetting.h"

namespace Quorvel {

// What is saved of one quest or offer. A trigger makes it available, its popup starts it, and then it runs
// until it has ended; after that it rests for a while. One that was never available isn't saved.
class TriggerItemSetting : public ConfigurableSetting {
 public:
  using ConfigurableSetting::ConfigurableSetting;

 protected:
  Setting<bool> isAvailable_{this, Sync::Yes, "isAvailable"}, isRunning_{this, Sync::Yes, "isRunning"};
  Setting<int> cooldownDaysIndex_{this, Sync::Yes, "cooldownDaysIndex"};  // into the configured seconds
  Setting<int> activationCount_{this, Sync::Yes, "activationCount"};
  CooldownSetting offerCooldown_{this, Sync::Yes, "offerCooldown"};  // before it may start again

 public:
  Setting<int> VariantId{this, Sync::Yes, "variantId"};
  bool PopupOncePerSession = false;  // the player has answered its popup since the program began

  bool IsAvailable() const { return isAvailable_.Value(); }  // also while it runs
  bool ActivatedBefore() const { return activationCount_.Value() > 0; }
  bool IsActive(const TriggerConfigurable& item) const;
  using ConfigurableSetting::GetEndTimestamp;
  std::int64_t GetEndTimestamp(const TriggerConfigurable& item) const { return GetEndTimestamp(item, false); }

  void Assign(const ConfigurableItem& item) override;
  void MakeAvailable(const TriggerConfigurable& item);
  bool CanActivate(const TriggerConfigurable& item) const;
  void Activate(const ConfigurableItem& item, Placements placement, const std::string& reason) override;

  bool CanShowPopup(const TriggerConfigurable& item, Placements placement);
  void UpdatePopupCooldown(const TriggerConfigurable& item, Placements placement);

  bool IsModified() const override { return IsKept() && ConfigurableSetting::IsModified(); }
  bool IsModifiedLocally() const override { return IsKept() && ConfigurableSetting::IsModifiedLocally(); }

 protected:
  // Its time is over, or it can't go on in this version.
  bool MustEnd(const TriggerConfigurable& item) const;
  // Reports it, and begins the rest before its next start.
  void End(const TriggerConfigurable& item, std::optional<Placements> shownReason, ItemEndReason endReason);
  virtual std::string_view Kind() const = 0;  // for the log
  virtual void ReportEnd(const TriggerConfigurable& item, std::optional<Placements> shownReason,
                         ItemEndReason endReason) const = 0;

 private:
  bool IsKept() const { return IsAvailable() || ActivatedBefore(); }
};

}  // namespace Quorvel
