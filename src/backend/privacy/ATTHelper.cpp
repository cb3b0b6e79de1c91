#include "backend/privacy/ATTHelper.h"

#include "analytics/AnalyticsEvents.h"
#include "analytics/records/CommerceRecords.h"
#include "backend/OutsideAnswer.h"
#include "backend/privacy/CmpUtils.h"
#include "base/Records.h"
#include "base/Text.h"
#include "framework/config/GameConfiguration.h"
#include "framework/DataFramework.h"
#include "framework/MainThreadDispatcher.h"
#include "player/device/ScreenObserver.h"
#include "player/Grant.h"
#include "player/Lookups.h"
#include "player/Player.h"
#include "player/UserProgress.h"
#include "player/UserSettings.h"
#include "presentation/flow/Busy.h"
#include "presentation/popups/PopupManager.h"
#include "tutorial/FTUE_LevelOne.h"
#include "tutorial/FTUEManager.h"

namespace Quorvel::ATTHelper {
namespace {

BusyFlag trackingRewardShown;

// Of one run.
struct Questions final : EngineSystem {
  static constexpr Phase RunsIn = Phase::Input;
  explicit Questions(Engine&) {}
  BusyFlag Open;
  bool HasTitleAsked = false;
};

Questions& Current() { return Engine::Current().System<Questions>(); }

bool HasSomebodyToAsk() { return SupportsATT() && Lookups::HasPlayer(); }

TrackingStatus StoredStatus() {
  return static_cast<TrackingStatus>(Lookups::Settings().Idfa.TrackingStatus.Value());
}

std::shared_ptr<AnalyticsIdfaData> RecordOf(std::optional<TrackingStatus> newState) {
  const IdfaSetting& setting = Lookups::Settings().Idfa;
  auto data = std::make_shared<AnalyticsIdfaData>();
  data->SetOldState(StoredStatus());
  if (newState) data->SetNewState(*newState);
  data->SetReminderCount(setting.ReminderCount.Value());
  data->SetPlacement(setting.TempPlacement.Value());
  return data;
}

// Until the servers' configuration has come, it may bring the question.
bool MayComeAtStart() {
  if (!Lookups::Player().IsServerConfigurationReceived()) return true;
  if (Current().HasTitleAsked) return false;
  const auto game = Lookups::Configuration();
  const auto question = FromJson<IdfaConfiguration>(game->idfaConfig);
  return game->idfaShowInstantly ||
         (NextPlacement(question) == IdfaPlacement::OnAppStart && MayBeExplained(question));
}

// An answer that comes late doesn't put its gift over a level. The first one begins behind the title.
Routine ShowReward(Bundle paid) {
  const Busy shown = trackingRewardShown.Hold();
  const bool isInLevel =
      DataFramework::Instance()->ScreenObserver().IsGameScreen() || FTUEManager::IsRunning<FTUE_LevelOne>();
  co_yield PopupManager::Instance().ShowBundlePopupsAndWaitForClose(std::move(paid),
                                                                    {.waitForMenu = isInLevel});
}

}  // namespace

TrackingStatus Status() {
  const auto* device = Service<ITrackingAuthorization>::Get();
  return device ? device->Status() : TrackingStatus::Unsupported;
}

bool IsStatusAwaited() {
  return HasSomebodyToAsk() && StoredStatus() == TrackingStatus::NotDetermined &&
         (Current().Open.IsHeld() || MayComeAtStart());
}

IdfaPlacement NextPlacement(const IdfaConfiguration& question) {
  const bool isFirst = Lookups::Settings().Idfa.ReminderCount.Value() == -1;
  return isFirst ? question.initialPlacement : question.cooldown.value_or(IdfaCooldown()).placement;
}

bool MayBeExplained(const IdfaConfiguration& question) {
  return question.platformContentState.value_or(PlatformContentStates::NotAllowed) !=
             PlatformContentStates::NotAllowed &&
         Lookups::Progress().CurrentLevelNumber() >= Lookups::Settings().Idfa.NextReminderAtLevel.Value();
}

Busy AskOnTitle() {
  Current().HasTitleAsked = true;
  return Current().Open.Hold();
}

void RequestIDFA() {
  if (!SupportsATT() || CmpUtils::Instance().IsOpen()) return;
  const auto asked = std::make_shared<Busy>(Current().Open.Hold());
  Service<ITrackingAuthorization>::Get()->Request(
      OnceOnMainThread(std::function([asked](TrackingStatus status) {
        if (status <= TrackingStatus::NotDetermined) return;
        FireIdfaAction(IdfaPopups::InGame, IdfaActions::Prompted, status);
        FireIdfaChanged(status);
        CheckRewardCollection();
      })));
}

void FireIdfaAction(IdfaPopups popup, IdfaActions action, std::optional<TrackingStatus> newState) {
  if (!HasSomebodyToAsk()) return;
  const auto data = RecordOf(newState);
  data->SetPopup(popup);
  data->SetAction(action);
  Lookups::Analytics().FireIdfaAction(data);
}

void FireIdfaChanged(std::optional<TrackingStatus> newState) {
  const TrackingStatus status = newState.value_or(Status());
  if (!HasSomebodyToAsk() || status == StoredStatus()) return;
  const auto data = RecordOf(status);
  Lookups::Settings().Idfa.TrackingStatus.SetValue(static_cast<int>(status));
  Lookups::Analytics().FireIdfaChanged(data);
}

void CheckRewardCollection() {
  if (RewardCollectionTriggered() || !Lookups::HasPlayer() || StoredStatus() != TrackingStatus::Authorized)
    return;
  IdfaSetting& setting = Lookups::Settings().Idfa;
  const std::string id = setting.RewardBundleId.Value();
  const auto bundle = IsBlank(id) ? nullptr : Lookups::Configuration()->GetBundleById(id);
  if (!bundle) return;  // a later configuration may have it
  const auto paid =
      GrantOnce([&] { return !setting.RewardCollected.Value(); },
                [&] { setting.RewardCollected.SetValue(true); }, *bundle, "IncentivizedIdfa", "Idfa");
  if (paid) RunBeyondScreen(ShowReward(*paid));
}

bool RewardCollectionTriggered() { return trackingRewardShown.IsHeld(); }

}  // namespace Quorvel::ATTHelper
