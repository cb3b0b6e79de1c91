#include "meta/wheel/LuckyWheelSetting.h"

#include "base/Clock.h"
#include "base/Random.h"
#include "core/services/Store.h"
#include "framework/config/GameConfiguration.h"
#include "framework/settings/SettingPart.h"
#include "meta/events/ParsedQuorvelEvents.h"
#include "meta/wheel/LuckyWheel.h"
#include "meta/wheel/LuckyWheelAddressable.h"
#include "meta/wheel/LuckyWheels.h"
#include "player/Bundles.h"
#include "player/configuration/ConfiguredItems.h"
#include "player/Lookups.h"
#include "ui/map/MapsPage.h"
#include "ui/map/MenuProgressMapUI.h"

namespace Quorvel {

SETTING_PART(LuckyWheelsSetting)
ENUM(LuckyWheel::WedgeType, Normal, White, Multiplier)
RECORD(LuckyWheel::Reward, bundleId, possibility, wedgeType)
RECORD_OF(LuckyWheel, QuorvelEvent, rewards, skin, infoPages, jackpotReminder, locaWinRegular, locaWinJackpot)

bool LuckyWheel::HasValidBundles(double) const {
  return !rewards.empty() && std::ranges::all_of(rewards, [](const Reward& reward) {
    const auto bundle = Lookups::Configuration()->GetBundleById(reward.bundleId);
    return bundle && !(HasPacksOnly(*bundle) && HasInvalidCardPackItem(*bundle));
  });
}

std::vector<std::shared_ptr<const LuckyWheel>> ConfiguredWheels(
    const GameConfigurationWrapper& configuration) {
  std::vector<std::shared_ptr<const LuckyWheel>> wheels;
  for (const Json& entry : configuration.events.Items()) {
    if (FromJson<std::optional<EventTypes>>(entry["type"]) != EventTypes::LuckyWheel) continue;
    if (auto wheel = ReadConfiguredItem<LuckyWheel>(entry)) wheels.push_back(std::move(wheel));
  }
  return wheels;
}

namespace {

// The steps of the map show the spins that wait there.
void RebuildPath() {
  if (auto* way = MapsPage::Find<MenuProgressMapUI>()) way->RebuildPath();
}

}  // namespace

std::shared_ptr<const LuckyWheel> LuckyWheelSetting::CurrentConfig() const {
  return GetActiveEvent<LuckyWheel>(*this);
}

// Numbers beyond 32 bits wrap.
std::int32_t LuckyWheelSetting::GetSeed(int index) const {
  return static_cast<std::int32_t>(static_cast<std::uint32_t>(index) +
                                   static_cast<std::uint32_t>(CurrentSeed.Value()) * 100u);
}

void LuckyWheelSetting::ResetReward() {
  constexpr int seeds = 10'000;
  CurrentSeed.SetValue(Random::Shared().Next(0, seeds));
  Report("SpinWheelRewardReset",
         {{"spinWheel.baseSeed", CurrentSeed.Value()}, {"spinWheel.localTimeStamp", Clock::UtcNow()}});
}

void LuckyWheelSetting::Activate(const ConfigurableItem& event, Placements placement,
                                 const std::string& reason) {
  EventSetting::Activate(event, placement, reason);
  Report("LuckyWheelActive");
  const auto* wheel = dynamic_cast<const LuckyWheel*>(&event);
  const auto asset =
      wheel && wheel->jackpotReminder ? LuckyWheels::WheelAssets::Golden : LuckyWheels::WheelAssets::Regular;
  WheelAsset.SetValue(static_cast<int>(asset));
  ResetReward();
  if (const auto skin = wheel ? LuckyWheelAddressable::Get(*wheel) : nullptr) skin->IsHereOrFetch();
  RebuildPath();
}

void LuckyWheelSetting::Deactivate(const ConfigurableItem& event, Placements placement,
                                   const std::string& reason) {
  EventSetting::Deactivate(event, placement, reason);
  RebuildPath();
}

bool LuckyWheelSetting::CanShowConfigurable(const ConfigurableItem& event) {
  if (!IStorePrices::AreReady() || !EventSetting::CanShowConfigurable(event)) return false;
  const auto* wheel = dynamic_cast<const LuckyWheel*>(&event);
  const auto skin = wheel ? LuckyWheelAddressable::Get(*wheel) : nullptr;
  return skin && skin->IsHereOrFetch();
}

void LuckyWheelSetting::RecordRewards(const std::string& rewardsRecord, const std::string& winBundle,
                                      float randomValue) {
  Report("SpinWheelSpinScreenView", {{"spinWheel.rewards", rewardsRecord},
                                     {"spinWheel.winBundle", winBundle},
                                     {"spinWheel.randomValue", randomValue}});
}
void LuckyWheelSetting::ClaimSpin(const std::string& bundleId, int newAmount) {
  Report("SpinWheelClaimed", {{"spinWheel.claimBundleId", bundleId},
                              {"spinWheel.claimed", std::int32_t{1}},
                              {"spinWheel.leftNow", newAmount}});
}
void LuckyWheelSetting::GiveSpin(int value, int newAmount) {
  Report("SpinWheelGiven", {{"spinWheel.added", value}, {"spinWheel.leftNow", newAmount}});
}

}  // namespace Quorvel
