/*
 * Tests local notifications and ads from the debug menu. The notification component registers its
 * test message under its own address and removes it when destroyed. The ad component keeps the
 * chosen test group in the ads configuration, loads an ad for it and shows it while the network's
 * messages go into a label. Playing closes the menu, so isPlaying_ carries the group and the log
 * over until it opens again.
 */
#include "debug/commands/DebugOutsideCommands.h"

#include "base/Text.h"
#include "core/services/Localization.h"
#include "debug/DebugMenu.h"
#include "engine/platform/Device.h"
#include "framework/DataFramework.h"
#include "meta/ads/IAdProvider.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/Lookups.h"
#include "presentation/notifications/LocalNotificationHandler.h"

namespace Quorvel {

COMPONENT(DebugNotificationCommands, Component, FIELDS(allIn3sToggle_),
          METHODS(ScheduleAllNotificationsIn3s, ScheduleGardenLocalNotification))
COMPONENT(DebugAdCommands, Component,
          FIELDS(adsDropdown_, adTestGroupsDropdown_, adTestGroupPlayButton_,
                 adTestGroupMessageEventLogTextField_),
          METHODS(OnAdsChosen, ShowGoogleTestSuite, OnAdTestGroupChanged, OnPlayCurrentTestAdGroup))

namespace {

// Goes through the framework's instance, so OnEnabled and OnDestroyed check that it exists first.
LocalNotificationHandler& Notifications() { return DataFramework::Instance()->LocalNotificationHandler(); }
AdsConfiguration& Ads() { return Lookups::Config().AdsConfiguration(); }
std::vector<TestAdGroup> Groups() { return Ads().GetTestAdGroups(AdNetworkType::AdMob); }

constexpr const char* chosenAds = "DeveloperAds";
int ChosenOption() {
  // A missing or unreadable entry counts as option 0.
  return ToNumber<int>(Engine::Current().System<Device>().Prefs().Get(chosenAds, "0")).value_or(0);
}

// Calls it with the ads of that kind. Banners and others have no test here.
template <class F>
void WithAdsOf(AdType type, F&& use) {
  auto* provider = Service<IAdProvider>::Get();
  // The two kinds of ads have different types, so the callable must accept both, as a generic
  // lambda does. Without a provider it isn't called.
  if (provider && type == AdType::Interstitial) use(provider->Interstitial());
  if (provider && type == AdType::RewardedVideo) use(provider->Rewarded());
}

}  // namespace

void DebugNotificationCommands::OnEnabled() {
  if (DataFramework::IsNotNull()) allIn3sToggle_->SetOnQuietly(Notifications().ScheduleDebugNotifications());
}

void DebugNotificationCommands::ScheduleAllNotificationsIn3s(std::optional<bool> isOn) {
  Notifications().SetScheduleDebugNotifications(isOn.value_or(!Notifications().ScheduleDebugNotifications()));
}

void DebugNotificationCommands::ScheduleGardenLocalNotification() {
  Notifications().DeregisterAllNotificationForObject(this);  // of an earlier tap
  // The time is fixed at the tap, so the message is due 10 seconds after it, however late the
  // function is called. The texts are translated only in that call.
  Notifications().RegisterNotificationFuncs(this, [at = UtcNow() + std::chrono::seconds(10)] {
    LocalNotification garden;
    garden.Title = Translate("garden_notification_header");
    garden.Message = Translate("garden_notification_message");
    garden.NotificationPopupLink = PopupLink::Garden;
    garden.FireDate = at;
    garden.RewardKey = "testKey";
    return std::vector{garden};
  });
}

void DebugNotificationCommands::OnDestroyed() {
  // The registration is keyed by this object's address and must not outlive it. The framework may
  // be gone by now.
  if (DataFramework::IsNotNull()) Notifications().DeregisterAllNotificationForObject(this);
}

void DebugAdCommands::OnAdsChosen(int option) {
  PreferenceFile& preferences = GetEngine().System<Device>().Prefs();
  preferences.Set(chosenAds, fmt::format("{}", option));
  // Flushed at once, as the choice is meant for the next start. A failed write is ignored.
  static_cast<void>(preferences.Flush());
}
std::optional<AdNetworkType> DebugAdCommands::ChosenAds() {
  // None is a choice of its own, meaning no ads, while an empty result leaves the game its usual
  // ones. Option 0 and unknown numbers give the empty result.
  switch (ChosenOption()) {
    case 1:
      return AdNetworkType::Fake;
    case 2:
      return AdNetworkType::None;
    default:
      return std::nullopt;
  }
}

void DebugAdCommands::OnEnabled() {
  adsDropdown_->SetValueQuietly(ChosenOption());
  UpdateAdTestGroups();
}

void DebugAdCommands::UpdateAdTestGroups() {
  std::vector<std::string> options;
  // Options follow the order of Groups(), which OnAdTestGroupChanged indexes with the chosen
  // option.
  for (const TestAdGroup& group : Groups())
    options.push_back(fmt::format("{} - {}", NameOf(group.type), group.provider));
  adTestGroupsDropdown_->SetInteractable(!options.empty());
  adTestGroupPlayButton_->SetInteractable(!options.empty());
  // Added only after both controls were set by whether the list is empty; otherwise the
  // placeholder would pass for a group.
  if (options.empty()) options = {"No Groups available"};
  adTestGroupsDropdown_->SetOptions(std::move(options));
  // Reading the flag also resets it, so the next opening without an ad in between starts again
  // with the first group and an empty log.
  if (std::exchange(isPlaying_, false)) return;  // back from the ad, to read what was said
  adTestGroupsDropdown_->SetValueQuietly(0);
  // Called directly, after the quiet change above. Without groups, index 0 is out of range and the
  // current group is cleared.
  OnAdTestGroupChanged(0);
  ClearLogs();
}

void DebugAdCommands::ShowGoogleTestSuite() {
  if (auto* provider = Service<IAdProvider>::Get())
    provider->OpenInspector(
        [](const std::string& error) { Log::Message("The ad inspector ended: {}", error); });
}

void DebugAdCommands::OnAdTestGroupChanged(int index) {
  const std::vector<TestAdGroup> groups = Groups();
  if (index < 0 || index >= std::ssize(groups)) return ClearCurrentAdTestGroup();
  ClearLogs();
  // The group is stored before loading begins, and ads loaded earlier are dropped so that the next
  // one shown comes from the new choice.
  Ads().CurrentTestAdGroup = groups[index];
  WithAdsOf(groups[index].type, [](auto& ads) {
    ads.DestroyLoadedAds();
    ads.LoadAd();
  });
}

template <class Result>
void DebugAdCommands::Play(IAdIntegration<Result>& ads, std::optional<Result> loadsNoOtherAfter) {
  // Subscribed before the ad is shown, so that its first messages reach the log too.
  listening_ = ads.MessageLogged.Subscribe([this](const std::string& message) { LogListener(message); });
  ads.ShowAd("Test", [&ads, loadsNoOtherAfter](Result result) {
    // An empty optional equals no result, so an interstitial is always followed by another load. A
    // rewarded ad loads the next one unless it ended with Rewarded.
    if (result != loadsNoOtherAfter) ads.LoadAd();
  });
}

void DebugAdCommands::OnPlayCurrentTestAdGroup() {
  const std::optional<TestAdGroup> group = Ads().CurrentTestAdGroup;
  if (!group) return Log::Warning("No TestAdGroup available!");
  ClearLogs();
  // Must be set before the menu closes: OnDisabled would otherwise clear the group that is about
  // to play.
  isPlaying_ = true;
  DebugMenu::CloseAbove(*this);
  auto* provider = Service<IAdProvider>::Get();
  if (provider && group->type == AdType::Interstitial) Play<InterstitialResult>(provider->Interstitial(), {});
  if (provider && group->type == AdType::RewardedVideo)
    Play<RewardedResult>(provider->Rewarded(), RewardedResult::Rewarded);
}

void DebugAdCommands::OnDisabled() {
  if (!isPlaying_) ClearCurrentAdTestGroup();
}

void DebugAdCommands::ClearCurrentAdTestGroup() {
  if (DataFramework::IsNull()) return;
  // The group is taken out first, and its type then tells which ads to destroy. If none was set,
  // nothing is destroyed.
  if (const auto group = std::exchange(Ads().CurrentTestAdGroup, std::nullopt))
    WithAdsOf(group->type, [](auto& ads) { ads.DestroyLoadedAds(); });
}

void DebugAdCommands::ClearLogs() {
  // The subscription goes together with the text, so later messages of an earlier ad don't land in
  // the emptied log.
  listening_ = {};
  adTestGroupMessageEventLogTextField_->SetText("");
}
void DebugAdCommands::LogListener(const std::string& message) {
  const std::string before = adTestGroupMessageEventLogTextField_->Text();
  // The line break goes between messages only, so the first one starts at the top.
  adTestGroupMessageEventLogTextField_->SetText(before.empty() ? message : before + "\n" + message);
}

}  // namespace Quorvel
