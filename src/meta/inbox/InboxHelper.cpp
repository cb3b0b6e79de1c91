#include "meta/inbox/InboxHelper.h"

#include "backend/AWSCognitoLambda.h"
#include "commands/Commands.h"
#include "framework/config/GameConfiguration.h"
#include "framework/DataFramework.h"
#include "meta/battlepass/PopupBattlePassPage.h"
#include "meta/clubs/chest/PopupClubChest.h"
#include "meta/clubs/popups/PopupClubs.h"
#include "meta/collectables/PopupCollectables.h"
#include "meta/daily/DailyLogin.h"
#include "meta/events/streak/PopupWinStreakFlyHighStatus.h"
#include "meta/events/streak/WinStreakPopups.h"
#include "meta/garden/GardenService.h"
#include "meta/microevents/PopupMicroEvent.h"
#include "meta/piggy/PopupPiggyBankStatus.h"
#include "meta/rewards/HeldGoods.h"
#include "meta/shop/PopupShop.h"
#include "meta/tournaments/PopupTournamentRanking.h"
#include "meta/tournaments/TournamentAssets.h"
#include "meta/triggers/TriggerManager.h"
#include "player/device/ScreenObserver.h"
#include "player/Grant.h"
#include "player/Lookups.h"
#include "player/UserDataBehaviour.h"
#include "player/UserProgress.h"
#include "player/UserSettings.h"
#include "presentation/popups/PopupManager.h"
#include "tutorial/FTUEManager.h"
#include "ui/map/MapsPage.h"

namespace Quorvel {

COMPONENT(InboxHelper, Component)

namespace {

constexpr std::pair<PopupLink, const ClassInfo& (*)()> linkedPopups[] = {
    {PopupLink::Shop, &PopupShop::StaticClass},
    {PopupLink::PiggyBank, &PopupPiggyBankStatus::StaticClass},
    {PopupLink::ClubChest, &PopupClubChest::StaticClass},
    {PopupLink::Collectables, &PopupCollectables::StaticClass},
    {PopupLink::Club, &PopupClubs::StaticClass},
    {PopupLink::Club, &PopupJoinClub::StaticClass},
    {PopupLink::WeeklyTournament, &PopupTournamentRanking::StaticClass},
    {PopupLink::WinStreak, &PopupWinStreakFlyHighStatus::StaticClass},
    {PopupLink::WinStreak, &PopupWinStreakJugglingStatus::StaticClass},
    {PopupLink::BattlePass, &PopupBattlePassPage::StaticClass},
};

bool IsOpen(PopupLink link) {
  return std::ranges::any_of(linkedPopups, [link](const auto& entry) {
    return entry.first == link && PopupManager::Instance().GetPopup(entry.second());
  });
}

}  // namespace

void InboxHelper::OnWake() {
  ScreenObserver& screen = DataFramework::Instance()->ScreenObserver();
  currentSceneName_ = screen.CurrentSceneName();
  sceneChanged_ = screen.ActiveSceneChanged.Subscribe(
      [this](const std::string& oldScene, const std::string& newScene) { SceneChanged(oldScene, newScene); });
}

void InboxHelper::OnStart() {
  otherGameCame_ = Lookups::UserData().ServerProgressApplied.Subscribe([this] { inbox_.AskAnew(); });
  StartRoutine(FetchFirst());
}
Routine InboxHelper::FetchFirst() {
  const DataFramework& services = *DataFramework::Instance();
  co_yield Commands::WaitWhile([&] {
    return !services.UserData().IsInitialized() || !services.AwsLambda().HasFinishedGetConfiguration;
  });
  FetchInbox();
}

void InboxHelper::Enqueue(std::string_view place, CommandDelegate command) {
  queue_.Enqueue(Commands::WaitWhile(&FTUEManager::IsScreenTaken),
                 Commands::MayFail(place, std::move(command)));
}
void InboxHelper::Enqueue(PopupGroup group) { Enqueue(NameOf(group), ShowPopups({group})); }

void InboxHelper::OnFrame() {
  // What is left when the player goes on comes after the level, when the map has had its own turn.
  const MapsPage* map = MapsPage::Instance();
  if (IsOnMap() && canProcessFocusEvents_ && !(map && map->IsPlayerAway()))
    queue_.Update(GetEngine().DeltaTime());
  inbox_.FetchWhenDue();
  PayNotificationRewards();
  if (nextIdleTime_ && GetEngine().UnscaledTime() > *nextIdleTime_ && !isShowingIdlePopups_ &&
      CanShowPopups())
    ShowPopupsOnIdle();
}

bool InboxHelper::CanShowPopups() const {
  return canProcessFocusEvents_ && !enqueuedPopups_ && IsOnMap() && !queue_.HasWork() &&
         !FTUEManager::Running() && !PopupManager::Instance().GetCurrentPopup() && MapsPage::Instance() &&
         !MapsPage::Instance()->ContainersFrozen();
}

bool InboxHelper::HasJustArrived() const { return GetEngine().UnscaledTime() < arrivalEnd_; }

bool InboxHelper::BeginPopups() { return !std::exchange(enqueuedPopups_, true); }
void InboxHelper::EndPopups() {
  queue_.Enqueue(Commands::Do([this] { enqueuedPopups_ = false; }));
}

void InboxHelper::SceneChanged(const std::string& oldScene, const std::string& newScene) {
  currentSceneName_ = newScene;
  if (newScene == "Game") {
    canProcessFocusEvents_ = false;
  } else if (oldScene == "Title") {
    canProcessFocusEvents_ = true;
  }
  if (IsOnMap() && !nextIdleTime_) nextIdleTime_ = GetEngine().UnscaledTime() + SecondsUntilIdle;
  UpdateDailyLogin();
  if (IsOnMap()) TournamentAddressable::AskForSkins();
  if (IsOnMap() && !inbox_.UnclaimedRequests().empty()) FetchInbox();  // some wait for the map
  const bool isLaunch = oldScene == "Title";
  if (Lookups::Progress().LevelIndex() <= 0 || !IsOnMap() || !(isLaunch || oldScene == "Game")) return;
  arrivalEnd_ = GetEngine().UnscaledTime() + SecondsOfArrival;
  if (!BeginPopups()) return;
  Enqueue(PopupGroup::SceneTransition);
  if (isLaunch) Enqueue(PopupGroup::Launch);
  ProcessDeepLink();
  EndPopups();
}

void InboxHelper::OnFocus(bool hasFocus) {
  if (!canProcessFocusEvents_) return;
  const bool isBack = hasFocus && defocusTime_;
  const bool isBackOnMap = isBack && IsOnMap();
  if (isBack) {
    if (UtcNow() - *defocusTime_ >= LongAbsence) {
      arrivalEnd_ = GetEngine().UnscaledTime() + SecondsOfArrival;
      FetchInbox();
    }
    UpdateDailyLogin();
  }
  if (!hasFocus) defocusTime_ = UtcNow();
  const auto offers = std::make_shared<CommandQueue>();
  const auto focusAction =
      DataFramework::Instance()->TriggerManager().GetCustomFocusAction(hasFocus, *offers);
  if ((isBackOnMap || focusAction) && BeginPopups()) {
    if (isBackOnMap) Enqueue(PopupGroup::MenuFocus);
    if (focusAction) focusAction();
    Enqueue("offers", Commands::Queue(offers));
    ProcessLocalNotificationRewards();
    ProcessDeepLink();
    EndPopups();
  }
  Garden::FireGardenAnalytics();
}

void InboxHelper::ShowPopupsOnIdle() {
  isShowingIdlePopups_ = true;
  UpdateDailyLogin();
  Enqueue(PopupGroup::Idle);
  queue_.Enqueue(Commands::Do([this] {
    nextIdleTime_ = GetEngine().UnscaledTime() + SecondsUntilIdle;
    isShowingIdlePopups_ = false;
  }));
}

// --- links and what messages bring ---

void InboxHelper::SetLink(PopupLink link) {
  deepLink_ = IsOpen(link) ? PopupLink::None : link;
  if (deepLink_ != PopupLink::None && CanShowPopups()) ProcessDeepLink();
}

void InboxHelper::ProcessDeepLink() {
  const auto follow = [this] {
    const Answer<bool> isBack;
    const PopupLink link = std::exchange(deepLink_, PopupLink::None);
    if (link == PopupLink::None || !PopupMicroEvent::GoToLink(link, [isBack] { isBack.Give(true); }))
      return Commands::None();
    return Commands::WaitWhile([isBack] { return !isBack.HasCome(); });
  };
  Enqueue("link", Commands::Sequence(PopupManager::Instance().WaitTillSafe(), Commands::Defer(follow)));
}

void InboxHelper::ProcessLocalNotificationRewards() {
  const auto configuration = Lookups::Configuration();
  Lookups::Settings().LocalNotificationRewards.ForEach(
      [&](const std::string& key, NotificationSetting& notification) {
        const DateTime due = notification.Claimtimestamp();
        if (due <= Extension::ToDateTime(0) || due > UtcNow()) return;
        if (const std::string& link = notification.PopupLink(); !link.empty())
          SetLink(EnumFrom<PopupLink>(link).value_or(PopupLink::None));
        const std::string* bundleId = configuration->notificationRewards.Find(key);
        const auto bundle = bundleId ? configuration->GetBundleById(*bundleId) : nullptr;
        if (bundle) {
          unpaidRewards_[key] = *bundle;
          notification.UpdateData("", due, false);  // followed, and kept until it is paid
        } else if (!configuration->isBuiltIn) {
          notification.Reset();  // followed once
        }
      });
}

// Not as a step of the queue: whoever has no connection would see no other popup any more.
void InboxHelper::PayNotificationRewards() {
  if (unpaidRewards_.empty() || !IsOnMap() || !Lookups::UserData().MayReceiveGoods()) return;
  PopupManager& popups = PopupManager::Instance();
  for (const auto& [key, bundle] : std::exchange(unpaidRewards_, {})) {
    NotificationSetting& message = Lookups::Settings().LocalNotificationRewards[key];
    // Another game may have come meanwhile, which has had it.
    if (message.Claimtimestamp() <= Extension::ToDateTime(0)) continue;
    message.Reset();
    const Bundle paid = Grant(bundle, "Notification", "Notification");
    const auto show = HoldGoldUntilShown(paid.goods, popups.ShowBundlePopupsAndWaitForClose(paid));
    Enqueue("reward of a message", Commands::Sequence(popups.WaitTillSafe(), show));
  }
}

}  // namespace Quorvel
