#include "analytics/AnalyticsDataDispatcher.h"

#include <mutex>

#include "analytics/backends/AnalyticsDataDispatcherAdjust.h"
#include "analytics/backends/AnalyticsDataDispatcherDynamicPricing.h"
#include "analytics/backends/AnalyticsDataDispatcherFacebook.h"
#include "analytics/backends/AnalyticsDataDispatcherFirebase.h"
#include "analytics/backends/AnalyticsDataDispatcherKelvora.h"
#include "analytics/records/AccountRecords.h"
#include "analytics/records/GameRecords.h"
#include "backend/KLCoreServiceInitializer.h"
#include "backend/logins/FacebookClient.h"
#include "backend/privacy/AdvertisingId.h"
#include "backend/privacy/ATTHelper.h"
#include "backend/privacy/CmpUtils.h"
#include "backend/privacy/ComplianceHelper.h"
#include "commands/Commands.h"
#include "core/DateTime.h"
#include "core/extension/DateTimeExtension.h"
#include "core/LogSinks.h"
#include "framework/DataFramework.h"
#include "meta/ads/IAdProvider.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/device/NetworkReachabilityChecker.h"
#include "presentation/flow/WaitFor.h"
#include "presentation/texts/LocalizationInitializer.h"
#include "sdk/common/Services.h"

namespace Quorvel {

COMPONENT(AnalyticsDataDispatcher, Component, FIELDS())

namespace {

// Log sinks stay for good, dispatchers don't.
class CurrentDispatcher final : public IAnalyticsLog {
 public:
  void FireLogEvent(const LogEvent& event) override {
    if (auto* current = Service<IAnalyticsLog>::Get()) current->FireLogEvent(event);
  }
};

void ListenToTheLog() {
  static CurrentDispatcher current;
  static std::once_flag once;
  std::call_once(once, [] { Logger::AddLogger(std::make_shared<LoggerAnalytics>(&current)); });
}

// An adapter that fails costs only itself.
template <class T, class... A>
T* Join(std::vector<std::unique_ptr<AnalyticsDataDispatcherBase>>& adapters, A&&... arguments) {
  T* joined = nullptr;
  Guarded("analytics adapter", [&] {
    auto adapter = std::make_unique<T>(std::forward<A>(arguments)...);
    joined = adapter.get();
    adapters.push_back(std::move(adapter));
  });
  return joined;
}

// Partners for ads hear once in a run what the player allows. What he chose in another game may be known only
// under the device's identifier.
Routine StartAds(const AdvertisingId& advertisingId) {
  constexpr double longestAnswer = 5;
  co_yield WaitFor([&] { return advertisingId.IsReady() && !MayLearnOfChoices(); }, longestAnswer);
  if (IAdProvider* ads = Service<IAdProvider>::Get()) ads->Initialize();
}

}  // namespace

AnalyticsDataDispatcher::AnalyticsDataDispatcher() = default;
AnalyticsDataDispatcher::~AnalyticsDataDispatcher() = default;

void AnalyticsDataDispatcher::OnWake() {
  Quorvel::FireStateChanged("AnalyticsDataDispatcher", InitializationState::Awakening);
  advertisingId_ = std::make_unique<AdvertisingId>();
  Quorvel::FireStateChanged("AnalyticsDataDispatcher", InitializationState::Awakened);
}

Routine AnalyticsDataDispatcher::Start() {
  using Firebase = AnalyticsDataDispatcherFirebase;
  Quorvel::FireStateChanged("AnalyticsDataDispatcher", InitializationState::Starting);
  ListenToTheLog();
  Join<AnalyticsDataDispatcherKelvora>(adapters_, *this, *advertisingId_,
                                       KLCoreServiceInitializer::Initialize);
  co_yield {};
  Join<Firebase>(adapters_, *this, [this](const std::string& full, const std::string& device) {
    HandleDeviceToken(full, device);
  });
  co_yield WaitFor([] { return Firebase::InitState() != Firebase::InitializationState::Unknown; },
                   LongestWait);
  adjust_ = Join<AnalyticsDataDispatcherAdjust>(adapters_, *this);
  co_yield {};
  advertisingId_->SetAdditionalCallback(
      [this](const AdvertisingIdAnswer& answer) { OnAdvertisingId(answer); });
  advertisingId_->RequestAdvertisingIdentifier();
  StartRoutine(CheckNotifications(), RoutineTime::Unscaled);
  co_yield {};
  Quorvel::FireStateChanged("AnalyticsDataDispatcher", InitializationState::Started);
  co_yield {};
  StartRoutine(AskForConsent(), RoutineTime::Unscaled);
}

// Only ads and the social network wait for the answer: the platform gives up after a while, unless the player
// is reading it. Where the device asks about tracking, that comes first.
Routine AnalyticsDataDispatcher::AskForConsent() {
  CmpUtils& platform = CmpUtils::Instance();
  platform.Announce();
  ATTHelper::FireIdfaChanged();  // it may know the answer without a question
  while (ATTHelper::IsStatusAwaited()) co_yield {};
  platform.Initialize(true);
  while (platform.IsAsking()) co_yield {};
  StartRoutine(StartAds(*advertisingId_), RoutineTime::Unscaled);
  const auto isNetworkReady = [] {
    const auto* network = Service<IFacebookClient>::Get();
    return !network || network->IsInitialized();
  };
  co_yield WaitFor(isNetworkReady, LongestWait);
  Join<AnalyticsDataDispatcherFacebook>(adapters_, *this);  // and tells what was before
}

Routine AnalyticsDataDispatcher::LateStart() {
  const DataFramework& game = *DataFramework::Instance();
  co_yield WaitFor(
      [&game] {
        return game.I2LocalizationInitializer().Initialized() ||
               game.NetworkReachabilityChecker().IsServerConfigurationReceived();
      },
      LongestWait);
  if (game.GameConfig().GameConfiguration()->useDynamicPricing) {
    try {
      adapters_.push_back(std::make_unique<AnalyticsDataDispatcherDynamicPricing>(*this));
    } catch (const std::exception& error) {
      Logger::Log(LogCode::DynamicPricingException, error.what());
    }
  }
  co_yield {};
}

void AnalyticsDataDispatcher::Init() { ::Quorvel::Log::Message("Data Framework initialized!"); }

void AnalyticsDataDispatcher::OnAdvertisingId(const AdvertisingIdAnswer& answer) {
  if (!answer.Error.empty()) {
    if (!std::exchange(hasToldOfMissingId_, true)) Logger::Log(LogCode::AdIdNotFetchable, answer.Error);
  } else {
    AdId = answer.Id.empty() ? std::nullopt : std::optional(answer.Id);
    // A device that knows no such identifier says nothing about tracking.
    if (Service<IAdvertisingIdProvider>::Get()) LimitedAdTracking = !answer.TrackingEnabled;
  }
  if (Kelvora::CommonServices::HasCurrent()) Kelvora::CommonServices::Current().Identifiers.Refresh();
  if (adjust_) adjust_->Start();
}

std::string AnalyticsDataDispatcher::SharedAdvertisingId() const {
  return advertisingId_ && advertisingId_->IsTrackingEnabled() ? advertisingId_->Id() : "";
}

void AnalyticsDataDispatcher::HandleDeviceToken(const std::string& fullToken,
                                                const std::string& deviceToken) {
  FullToken = fullToken;
  DeviceToken = deviceToken;
  if (auto* client = Service<IAdjustClient>::Get()) client->SetDeviceToken(deviceToken);
}

void AnalyticsDataDispatcher::AddNotification(AnalyticsNotificationWrapper notification) {
  notificationList_.push_back(std::move(notification));
  StartRoutine(CheckNotifications(), RoutineTime::Unscaled);  // the one of the start may be over
}

// Notifications come in the same moment as the focus, some before it and some after.
Routine AnalyticsDataDispatcher::CheckNotifications() {
  co_yield Commands::WaitForSeconds(0.5);
  for (const AnalyticsNotificationWrapper& notification : std::exchange(notificationList_, {})) {
    auto data = std::make_shared<AnalyticsNotificationData>();
    if (!notification.title.empty()) data->SetTitle(notification.title);
    if (!notification.message.empty()) data->SetMessage(notification.message);
    data->SetBadge(fmt::format("{}", notification.badge));
    if (const std::string campaign = notification.Campaign(); !campaign.empty())
      data->SetFb_push_campaign(campaign);
    notification.isOnLaunch ? FireStartedFromLocalNotification(data)
                            : FireEnteredForegroundFromLocalNotification(data);
  }
}

void AnalyticsDataDispatcher::OnFocus(bool hasFocus) {
  auto data = std::make_shared<AnalyticsFocusData>();
  data->SetIsFocused(hasFocus);
  FireApplicationFocused(data);
  if (!hasFocus) return;
  StartRoutine(CheckNotifications(), RoutineTime::Unscaled);
  AdvertisingId::ForceRequestAdvertisingIdentifiers();  // he may come from the device's settings
}

std::shared_ptr<const AnalyticsPlayerInventoryData> AnalyticsDataDispatcher::GeneratePlayerInventory() const {
  return PlayerSnapshots::Inventory();
}
std::shared_ptr<const AnalyticsPlayerProgressData> AnalyticsDataDispatcher::GeneratePlayerProgress() const {
  return PlayerSnapshots::Progress();
}
std::shared_ptr<const AnalyticsPlayerOtherData> AnalyticsDataDispatcher::GeneratePlayerOther() const {
  return PlayerSnapshots::Other();
}

void AnalyticsDataDispatcher::FireLogEvent(const std::shared_ptr<AnalyticsLogData>& data,
                                           AnalyticsFireMode mode) {
  if (data->Type() != "Warning" && !data->Position().value_or("").starts_with("Quorvel.Ads.AdMob")) {
    FireCachedLevelEvents();
    FireCachedGeneralEvents();
  }
  FireLog(data, mode);
}

// Trouble of analytics stays in the log: told as events it would cost further ones.
void AnalyticsDataDispatcher::FireLogEvent(const LogEvent& event) {
  if (IsAtWork()) return;
  auto data = std::make_shared<AnalyticsLogData>();
  data->SetType(event.Type);
  data->SetCode(event.Code);
  data->SetStackTrace(event.StackTrace);
  data->SetMessage(event.Message);
  data->SetDetails(event.Details);
  data->SetPosition(event.Position);
  data->SetIsMainThread(event.IsMainThread);
  FireLogEvent(data, AnalyticsFireMode::Instant);
}

void AnalyticsDataDispatcher::FireStateChanged(std::string_view object, InitializationState state,
                                               const OrderedMap<std::string, std::string>& customData) {
  auto data = std::make_shared<AnalyticsInitializationStateData>();
  data->SetObject(std::string(object));
  data->SetState(state);
  data->SetTimestamp(Extension::ToAnalyticsDateString(UtcNow()));
  if (!customData.empty()) data->AddAnalyticsData(customData, "customData");
  FireInitializationStateChanged(data);
}

std::uint64_t AnalyticsDataDispatcher::StartRecordingLoadingTime(std::string_view) { return 0; }
void AnalyticsDataDispatcher::StopRecordingLoadingTime(std::uint64_t) {}

void AnalyticsDataDispatcher::LogTimeFor(LogCode code) {
  LoggedTimestamps[code] = Extension::ToUnixMS(UtcNow());
}

}  // namespace Quorvel
