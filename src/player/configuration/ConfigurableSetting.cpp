#include "player/configuration/ConfigurableSetting.h"

#include "base/Clock.h"
#include "core/AppVersion.h"
#include "core/Assert.h"
#include "player/Lookups.h"
#include "player/UserDataBehaviour.h"
#include "player/UserProgress.h"
#include "sdk/common/UUID.h"

namespace Quorvel {

bool ConfigurableSetting::IsInCooldown() const { return PopupCooldown.IsRunning(); }
std::optional<DateTime> ConfigurableSetting::CooldownUntilDateTime() const {
  if (!IsInCooldown()) return {};
  return FromTicks(std::min(PopupCooldown.CooldownUntilTimestamp.Value(), MaxTicks));
}

void ConfigurableSetting::Assign(const ConfigurableItem& item) {
  Assert::IsFalse(IsAssigned(), [&] { return Id.Value() + " is assigned already"; });
  Id.SetValue(item.id);
  NumericId.SetValue(item.numericId);
}

void ConfigurableSetting::Activate(const ConfigurableItem&, Placements, const std::string&) {
  IsConfigurableActive.SetValue(true);
  StartedTimestamp.SetValue(Clock::UtcNow());
}
void ConfigurableSetting::Deactivate(const ConfigurableItem&, Placements, const std::string&) {
  StartedTimestamp.SetValue(0);
  NextReminderTime.SetValue(0);
  IsConfigurableActive.SetValue(false);
}

void ConfigurableSetting::UpdateConfigurable(const ConfigurableItem& item) {
  CurrentConfigurableSubId.SetValue(item.GetSubId());
  if (item.cooldown) PopupCooldown.BeginNext(item.cooldown->seconds, PopupCooldown.CooldownIndex);
}

bool ConfigurableSetting::CanShowConfigurable(const ConfigurableItem& item) {
  const CooldownData cooldown = item.cooldown.value_or(CooldownData());
  if (cooldown.startCooldownSeconds.value_or(0) > 0 && !PopupCooldown.WasSet()) {
    PopupCooldown.Begin(*cooldown.startCooldownSeconds);
    return false;
  }
  if (!IsInsideDateRange(item) || !item.FitsSegmentation(true) || IsInCooldown()) return false;
  if (cooldown.onlyOncePerSubId.value_or(false) && CurrentConfigurableSubId.Value() == item.GetSubId())
    return false;
  const auto level = item.ReachedLevelNumber();
  if (level && Lookups::Progress().LevelIndex() < *level) return false;
  return item.IsValid() && item.HasValidBundles(0) && item.HasValidLevel();
}

bool ConfigurableSetting::CanDisableConfigurable(const ConfigurableItem&) const {
  return IsConfigurableActive.Value() && StartedTimestamp.Value() == 0;
}

bool ConfigurableSetting::IsInsideDateRange(const ConfigurableItem& item) const {
  return !IsFromLater() && Clock::UtcNow() <= GetEndTimestamp(item, false);
}

// Time zones and clocks that are put right explain a day, and a clock from before the build is itself behind:
// a device that was without power ends nothing.
bool ConfigurableSetting::IsFromLater() const {
  constexpr std::int64_t day = 86'400'000;
  const std::int64_t now = Clock::UtcNow();
  return StartedTimestamp.Value() > now + day && now >= AppBuildDate();
}

std::int64_t ConfigurableSetting::GetEndTimestamp(const ConfigurableItem& item,
                                                  bool previewActivation) const {
  if (StartedTimestamp.Value() != 0) return item.GetTimestamps(StartedTimestamp.Value()).End;
  return item.GetTimestamps(previewActivation ? std::optional(Clock::UtcNow()) : std::nullopt).End;
}

void ConfigurableSetting::GenerateImpressionId() {
  if (ImpressionId.Value().empty()) ImpressionId.SetValue(Kelvora::UUID::Create().ToGuid());
}

void ConfigurableSetting::UpdateReminderTime(const ConfigurableItem& item) {
  NextReminderTime.SetValue(Clock::UtcNow() + std::int64_t{item.reminderCooldown} * 60'000);
}
bool ConfigurableSetting::CanShowReminder(Placements placement) const {
  return placement == Placements::MenuButton || Clock::UtcNow() > NextReminderTime.Value();
}

}  // namespace Quorvel
