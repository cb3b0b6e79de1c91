#include "debug/tabs/DebugClubTab.h"

#include "base/Records.h"
#include "base/Text.h"
#include "core/extension/DateTimeExtension.h"
#include "debug/DebugMenu.h"
#include "debug/tabs/BaseInfoItem.h"
#include "engine/platform/Device.h"
#include "meta/clubs/chest/ClubChestSettings.h"
#include "meta/clubs/chest/PopupClubChest.h"
#include "meta/clubs/ClubSettings.h"
#include "meta/clubs/popups/PopupClubs.h"
#include "player/Lookups.h"
#include "player/UserConsumables.h"
#include "player/UserSettings.h"
#include "presentation/popups/PopupManager.h"

namespace Quorvel {

COMPONENT(DebugClubTab, DebugMenuTab, FIELDS(clubId_, currentChestInfo_, copyClubIdButton_),
          METHODS(CopyClubId, OnFreePlay2hClicked, OnFreePlay30mClicked, ShowJoinClubPU, ShowClubChestAuto,
                  ResetCurrentChestSettings))

namespace {

ClubChestsSetting& ClubChests() { return *Lookups::Club().ClubChests; }

// "14-11-2023 22:13:20.5"
std::string DateOf(std::int64_t timestamp) {
  const auto moment = Extension::ToValidDateTime(timestamp);
  if (!moment) return "no date";
  const std::string text = Extension::ToAnalyticsDateString(*moment);  // the year first
  return fmt::format("{}-{}-{}{}", text.substr(8, 2), text.substr(5, 2), text.substr(0, 4), text.substr(10));
}
std::string Moment(std::string_view name, std::int64_t timestamp) {
  return fmt::format("- {}: {} ({})\n", name, timestamp, DateOf(timestamp));
}

std::string SettingInfo(const ClubChestSetting& chest) {
  std::string info = "\nSettings:\n";
  info += fmt::format("- Id: {}\n- NumericId: {}\n- SubId: {}\n- ChestId: {}\n", chest.Id.Value(),
                      chest.NumericId.Value(), chest.SubId.Value(), chest.ChestId.Value());
  info += fmt::format("- StartTimestamp: {}\n- EndTimestamp: {}\n- LastestClaimTimestamp: {}\n",
                      chest.StartTimestamp.Value(), chest.EndTimestamp.Value(),
                      chest.LastestClaimTimestamp.Value());
  info += fmt::format("- Target: {}\n- Claimed: {}\n- EntryPopupShown: {}\n- IsAbandoned: {}\n",
                      chest.Target.Value(), FlagText(chest.Claimed.Value()),
                      FlagText(chest.EntryPopupShown.Value()), FlagText(chest.IsAbandoned.Value()));
  return info + Moment("ShowUntilTimestamp", chest.ShowUntilTimestamp.Value());
}

}  // namespace

void DebugClubTab::Refresh() {
  const auto club = Lookups::Club().ClubProfile();
  copyClubIdButton_->SetInteractable(club != nullptr);
  clubId_->SetText(fmt::format("ClubId: {}", club ? club->clubId : DummyClubId));
  currentChestInfo_->SetText(ClubChests().HasChest() ? GetClubChestInfo() : "No club chest");
}

void DebugClubTab::CopyClubId() {
  if (const auto club = Lookups::Club().ClubProfile())
    GetEngine().System<Device>().SetClipboard(club->clubId);
}

void DebugClubTab::ChangeFreePlayRequestCooldown(std::int64_t msToAdd) {
  Lookups::Wallet().ClubFreePlayCooldownEndTimestamp.SetValue(Extension::ToUnixMS(UtcNow()) + msToAdd);
}

void DebugClubTab::ShowJoinClubPU() {
  PopupManager::Instance().ShowPopup<PopupJoinClub>();
  if (Menu()) Menu()->CloseDebugMenu();
}

void DebugClubTab::ShowClubChestAuto() {
  if (!ClubChests().HasChest()) return;  // the popup would have nothing to show
  PopupManager::Instance().ShowPopup<PopupClubChestEvent>();
  if (Menu()) Menu()->CloseDebugMenu();
}

void DebugClubTab::ResetCurrentChestSettings() {
  ClubChests().LastClubChestId.SetValue(std::string());
  if (ClubChestSetting* chest = ClubChests().CurrentChestSetting()) chest->Reset();
  Refresh();
}

std::string DebugClubTab::GetClubChestInfo() {
  const ClubChestData& chest = *ClubChests().CurrentChest();
  std::string info = fmt::format("Config:\n- id: {}\n- numericId: {}\n- subId: {}\n- chestId: {}\n", chest.id,
                                 chest.numericId, chest.GetSubId(), chest.chestId);
  info += Moment("startTimestamp", chest.startTimestamp) + Moment("endTimestamp", chest.endTimestamp) +
          Moment("latestClaimTimestamp", chest.latestClaimTimestamp);
  info += fmt::format("- target: {}\n- contributions: ", chest.target);
  for (const auto& [member, levels] : chest.contributions)
    info += fmt::format("\n  - {}: {}", member, levels);
  info += fmt::format("\n- rewardPerPlayer: \n  {}\n- rewardTiersPerPlayer: \n  {}\n",
                      ToJson(chest.rewardPerPlayer).Write(2), ToJson(chest.rewardTiersPerPlayer).Write(2));
  if (const ClubChestSetting* saved = ClubChests().CurrentChestSetting()) info += SettingInfo(*saved);
  return info;
}

}  // namespace Quorvel
