#include "meta/piggy/PiggyBankSetting.h"

#include "analytics/records/LiveEventRecords.h"
#include "core/Assert.h"
#include "core/extension/Extensions.h"
#include "core/services/Store.h"
#include "framework/config/GameConfiguration.h"
#include "framework/DataFramework.h"
#include "framework/settings/SettingPart.h"
#include "meta/events/ParsedQuorvelEvents.h"
#include "meta/microevents/MicroEventsManager.h"
#include "meta/piggy/PiggyBank.h"
#include "player/Bundles.h"
#include "player/Lookups.h"
#include "player/UserSettings.h"

namespace Quorvel {

SETTING_PART(PiggyBankSetting)

namespace {

const PiggyBank* AsPiggy(const ConfigurableItem& event) {
  const auto* piggy = dynamic_cast<const PiggyBank*>(&event);
  Assert::IsNotNull(piggy, "a piggy bank");
  return piggy;
}

int FullGoldOf(const PiggyBank& piggy, double goldFactor) {
  const auto bundle = Lookups::Configuration()->GetBundleById(piggy.bundleId);
  return bundle ? GetGoldValue(*bundle, goldFactor) : 0;
}

// Rounding must not lift it above what fits in: the next win would take gold away, or the piggy never open.
int ShareOf(int fullGold, float share) {
  return std::min(fullGold,
                  Extension::RoundToFinalAmount(static_cast<int>(share * static_cast<float>(fullGold))));
}

MicroEventsManager::Items OpenPiggyQuests() {
  if (!DataFramework::Instance()) return {};
  return MicroEventsManager::Instance().GetActiveOpenPiggyEvents();
}

}  // namespace

bool PiggyBankSetting::IsInCooldown() const {
  return EventSetting::IsInCooldown() && OpenPiggyQuests().empty();
}

std::int64_t PiggyBankSetting::GetEndTimestamp(const ConfigurableItem& event, bool) const {
  const std::int64_t end = EventSetting::GetEndTimestamp(event, false);
  const auto quests = OpenPiggyQuests();
  if (quests.empty()) return end;
  const auto& [quest, setting] = quests.front();
  return std::max(end, setting->GetEndTimestamp(*quest));
}

void PiggyBankSetting::Assign(const ConfigurableItem& event) {
  EventSetting::Assign(event);
  const PiggyBank* piggy = AsPiggy(event);
  if (!piggy) return;
  GoldFactor.SetValue(Lookups::Settings().CalculateGoldFactor());
  const int full = FullGoldOf(*piggy, GoldFactor.Value());
  FullGold.SetValue(full);
  StartGold.SetValue(ShareOf(full, piggy->startGold));
  CurrentAmountOfGold.SetValue(StartGold.Value());
  MinPurchaseGold.SetValue(ShareOf(full, piggy->minPurchaseGold));
}

int PiggyBankSetting::CurrentReward(int) const {
  const auto piggy = GetActiveEvent<PiggyBank>(*this);
  if (IsSold.Value() || !piggy) return 0;
  const int reward = Extension::RoundToFinalAmount(
      Lookups::Configuration()->GetAdjustedGoldByMultiplier(piggy->goldMultiplierPerLevel));
  return std::min(reward, FullGold.Value() - CurrentAmountOfGold.Value());
}

int PiggyBankSetting::Win(int boost) {
  const int reward = CurrentReward(boost);
  if (reward == 0) return 0;
  CurrentAmountOfGold.Add(reward);
  UpdateEventState({}, "Win");
  return reward;
}

// One that could have been opened and wasn't counts, until the player opens one again.
void PiggyBankSetting::Deactivate(const ConfigurableItem& event, Placements placement,
                                  const std::string& reason) {
  if (!IsSold.Value() && CurrentAmountOfGold.Value() >= MinPurchaseGold.Value()) {
    Lookups::Settings().Segmentation.FillsSinceLastPurchasePiggy.Add(1);
  }
  EventSetting::Deactivate(event, placement, reason);
}

bool PiggyBankSetting::CanShowConfigurable(const ConfigurableItem& event) {
  return EventSetting::CanShowConfigurable(event) && IStorePrices::AreReady() && IsValidEvent(event);
}

bool PiggyBankSetting::IsValidEvent(const ConfigurableItem& event) {
  const PiggyBank* piggy = AsPiggy(event);
  return piggy && FullGoldOf(*piggy, Lookups::Settings().CalculateGoldFactor()) > 0 &&
         piggy->minPurchaseGold > 0;
}

void PiggyBankSetting::FillReport(AnalyticsQuorvelEventData& report) const {
  report.SetPiggyCurrentGoldAmount(CurrentAmountOfGold.Value());
  report.SetPiggyMinPurchaseGoldAmount(MinPurchaseGold.Value());
  report.SetPiggyMaxGoldAmount(FullGold.Value());
}
void PiggyBankSetting::FillConfigurationReport(AnalyticsQuorvelEventConfigurationData& report) const {
  report.SetPiggyStartGoldAmount(StartGold.Value());
}

}  // namespace Quorvel
