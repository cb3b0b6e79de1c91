#include "meta/triggers/TriggerItemSetting.h"

#include "base/Clock.h"
#include "base/Types.h"
#include "core/Assert.h"

namespace Quorvel {
namespace {

bool IsUnlimited(Placements placement) {
  return placement == Placements::MenuButton || placement == Placements::OpenShop;
}

}  // namespace

bool TriggerItemSetting::IsActive(const TriggerConfigurable& item) const {
  return isRunning_.Value() && Clock::UtcNow() < GetEndTimestamp(item);
}

void TriggerItemSetting::Assign(const ConfigurableItem& item) {
  ConfigurableSetting::Assign(item);
  if (const auto* variant = dynamic_cast<const TriggerConfigurable*>(&item))
    VariantId.SetValue(variant->variantId);
}

void TriggerItemSetting::MakeAvailable(const TriggerConfigurable&) {
  Assert::IsTrue(IsAssigned(), "IsAssigned");
  isAvailable_.SetValue(true);
}

bool TriggerItemSetting::CanActivate(const TriggerConfigurable& item) const {
  Assert::IsTrue(IsAssigned(), "IsAssigned");
  if (isRunning_.Value() || !item.IsInsideDateRange()) return false;
  if (!ActivatedBefore() || !item.cooldown) return true;
  if (item.cooldown->onlyOnce.value_or(false)) return false;
  return !offerCooldown_.IsRunning();
}

void TriggerItemSetting::Activate(const ConfigurableItem& item, Placements placement,
                                  const std::string& reason) {
  ConfigurableSetting::Activate(item, placement, reason);
  Assert::IsTrue(IsAssigned(), "IsAssigned");
  isRunning_.SetValue(true);
  activationCount_.Add(1);
  offerCooldown_.Reset();
  PopupCooldown.Reset();
}

bool TriggerItemSetting::CanShowPopup(const TriggerConfigurable& item, Placements placement) {
  Assert::IsTrue(IsAssigned(), "IsAssigned");
  return IsUnlimited(placement) || !PopupCooldown.WasSet() || CanShowConfigurable(item);
}

void TriggerItemSetting::UpdatePopupCooldown(const TriggerConfigurable& item, Placements placement) {
  Assert::IsTrue(IsAssigned(), "IsAssigned");
  if (IsUnlimited(placement) || !item.placement || !item.placement->popup) return;
  const auto& cooldown = item.placement->popup->cooldown;
  if (cooldown && cooldown->seconds) PopupCooldown.Begin(*cooldown->seconds);
}

bool TriggerItemSetting::MustEnd(const TriggerConfigurable& item) const {
  return !item.FitsInVersionSegmentation(true) || !item.IsValid() ||
         Clock::UtcNow() >= GetEndTimestamp(item) || !IsInsideDateRange(item);
}

void TriggerItemSetting::End(const TriggerConfigurable& item, std::optional<Placements> shownReason,
                             ItemEndReason endReason) {
  Assert::IsTrue(item.IsValid(),
                 [&] { return fmt::format("{} {} is not valid. So it will end now.", Kind(), item.id); });
  Assert::IsTrue(item.FitsInVersionSegmentation(true), [&] {
    return fmt::format("{} {} is not in valid version. So it will end now.", Kind(), item.id);
  });
  ReportEnd(item, shownReason, endReason);
  isAvailable_.SetValue(false);
  isRunning_.SetValue(false);
  ImpressionId.SetValue(std::string());
  if (item.cooldown) offerCooldown_.BeginNext(item.cooldown->seconds, cooldownDaysIndex_);
  Deactivate(item, shownReason.value_or(Placements::None), std::string(NameOf(endReason)));
}

}  // namespace Quorvel
