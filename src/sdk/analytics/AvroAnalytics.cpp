#include "sdk/analytics/AvroAnalytics.h"

#include "sdk/analytics/records/PurchaseEvents.h"
#include "sdk/common/LibraryBuildInfo.h"
#include "sdk/common/Log.h"

namespace Kelvora {
namespace {

using namespace kl::analytics::event;

const Logger& EventLog() {
  static const Logger log(AnalyticsPrefs::EventLogCategory);
  return log;
}

// Any text of an event can be an identifier, a token or a receipt, so the log only tells that it is there.
void HideTexts(Quorvel::Json& value) {
  if (value.IsText()) {
    value = "...";
  } else if (value.IsList()) {
    for (Quorvel::Json& item : value.Items()) HideTexts(item);
  } else if (value.IsObject()) {
    for (Quorvel::JsonMember& member : value.Members()) HideTexts(member.Value);
  }
}

Dictionary<std::string> VersionsOfLibraries(const CommonSettings& common, Dictionary<std::string> known) {
  LibraryBuildInfo libraries(common.ApplicationVersion, common.ApplicationDataPath);
  for (const auto& [name, info] : libraries.Get()) {
    std::string key = info.Name;
    std::ranges::replace(key, '.', '_');
    known[key] = info.Version;
  }
  return known;
}

}  // namespace

AvroAnalytics::AvroAnalytics(const CommonSettings& common, const AnalyticsSettings& settings,
                             const AnalyticsCallbacks& callbacks, AnalyticsIdentifiers& ids,
                             AnalyticsSender& sender, AnalyticsStatus& status, Executor& executor,
                             SteadyClock clock)
    : common_(common),
      settings_(settings),
      callbacks_(callbacks),
      ids_(ids),
      sender_(sender),
      status_(status),
      clock_(std::move(clock)),
      libraryVersions_(VersionsOfLibraries(common, settings.LibraryVersions)) {
  ids_.RefreshIdentifiers();
  boxQueued_ = sender_.OnMessageBoxQueued.Subscribe([this] { ids_.RefreshIdentifiers(); });
  senderError_ = sender_.OnSenderError.Subscribe([this](const std::string& message) {
    if (clientErrors_) clientErrors_->push_back({message, Quorvel::Clock::UtcNow()});
  });
  StartSession();
  foregroundSince_ = clock_();
  if (settings_.LegacyAppInit) {
    stopStart_ = executor.PostAfter(1, [this] { Initialize(); });
  } else {
    SendAppInit(AppInitTimeline::LoadStart);
  }
}

AvroAnalytics::~AvroAnalytics() {
  if (stopStart_) stopStart_();
}

// --- sending

void AvroAnalytics::Guarded(std::string_view name, const std::function<void()>& send) {
  try {
    send();
  } catch (...) {
    EventLog().Error("An error occurred serializing a {} event: {}", name,
                     MessageOf(std::current_exception()));
  }
}

void AvroAnalytics::Stamp(EventHeader& header) {
  header.game = settings_.Game.value();
  header.deviceId = ids_.DeviceId();
  header.userId = ids_.UserId();
  header.appVersion = common_.ApplicationVersion;
  header.optimizationEvaluationUUID = ids_.OptimizationEvaluationUuid();
  header.configFingerprint = ids_.ConfigFingerprint();
  header.clientEpochMs = Quorvel::Clock::UtcNow();
  header.sessionUUID = session_;
}

bool AvroAnalytics::IsLogged() const { return EventLog().IsLevelEnabled(LogLevel::Debug); }

void AvroAnalytics::WriteToLog(std::string_view name, Quorvel::Json event) const {
  HideTexts(event);
  EventLog().Debug("{}\n{}", name, event.Write(2));
}

void AvroAnalytics::Deliver(Encoded event) {
  sender_.SendEvent(event.EventUuid, event.Bytes, event.SchemaId,
                    fmt::format("AnalyticsEvent.{}-value", event.SchemaName));
  Remember(event);
  OnEvent.Raise({event.EventUuid, event.SchemaName, event.SchemaId, event.Bytes});

  if (!clientErrors_ || clientErrors_->empty()) return;
  const std::vector<ClientError> errors = *std::exchange(clientErrors_, std::nullopt);
  for (const ClientError& error : errors) {
    AnalyticsClientError record;
    record.errorDescription = error.Message;
    record.customData.reset();
    Queue(std::move(record), [&](AnalyticsClientError& filled) {
      filled.appBuild = settings_.AppBuild;
      filled.clientEpochMs = error.EpochMs;
    });
  }
  clientErrors_.emplace();
}

void AvroAnalytics::Remember(const Encoded& event) {
  const auto is = [&](std::string_view name) { return event.SchemaName == name; };
  if (is(ItemAction::SchemaName)) {
    lastItemAction_ = event.EventUuid;
    if (!itemActionBeforeRound_) itemActionBeforeRound_ = event.EventUuid;
  } else if (is("RoundStart")) {
    itemActionBeforeRound_ = lastItemAction_;
  } else if (is(settings_.LegacyAppInit ? AppForegroundedAndInit::SchemaName : AppInit::SchemaName) ||
             is("Transaction") || is(AppBackgrounded::SchemaName)) {
    sender_.PrepareMessageBox(false);  // these leave at once
  }
}

GameBalances AvroAnalytics::Balances() const {
  return callbacks_.GameBalances().value_or(GameBalances{UUID::Create(), {}});
}

// --- sessions

void AvroAnalytics::StartSession() {
  const bool isFirst = session_ == UUID();
  if (!isFirst) EventLog().Debug("Ending session");
  session_ = UUID::Create();
  status_.SetSession(isFirst ? AnalyticsStatusSession::Initial : AnalyticsStatusSession::Changed);
  EventLog().Debug("Starting session");
}

void AvroAnalytics::CheckSession() {
  const std::int64_t now = clock_();
  if (backgroundSince_ && now - *backgroundSince_ > settings_.SessionTimeout) StartSession();
  backgroundSince_.reset();
  foregroundSince_ = now;
}

void AvroAnalytics::AppInitialize() {
  if (!settings_.LegacyAppInit) Initialize();
}

void AvroAnalytics::Initialize() {
  if (std::exchange(isInitialized_, true)) return;
  ids_.RefreshIdentifiers();
  AppForeground();
  ItemAction snapshot;
  snapshot.action = Action::NoChange;
  snapshot.customData.reset();
  snapshot.itemDeltas.reset();
  Queue(std::move(snapshot), [this](ItemAction& filled) { Fill(filled); });
  if (!settings_.LegacyAppInit) SendAppInit(AppInitTimeline::LoadEnd);
}

void AvroAnalytics::SendAppInit(AppInitTimeline timeline) {
  AppInit event;
  event.timeline = timeline;
  event.customData = callbacks_.SessionStartCustomData();
  Queue(std::move(event), [&](AppInit& filled) {
    Fill(filled);
    if (timeline == AppInitTimeline::LoadStart) filled.appBuild = settings_.AppBuild;
  });
}

template <class T>
void AvroAnalytics::AddDevice(T& event) const {
  event.currentTZOffsetMinutes = static_cast<std::int32_t>(common_.TimezoneOffset / 60'000);
  event.deviceFamily = common_.DeviceFamily;
  event.deviceModel = common_.DeviceModel;
  event.os = common_.OsVersion;
  event.libraryVersions = libraryVersions_;
  event.locale = common_.ApplicationLocale;
}

void AvroAnalytics::AppForeground() {
  if (!isInitialized_ || !isInBackground_) return;
  isInBackground_ = false;
  CheckSession();
  Queue(AppForegroundedAndInit(), [this](AppForegroundedAndInit& filled) {
    Fill(filled);
    AddDevice(filled);
    filled.customData = callbacks_.SessionStartCustomData();
    filled.connection = callbacks_.ConnectionType();
  });
}

void AvroAnalytics::AppBackground() {
  if (isInitialized_ && isInBackground_) return;
  isInBackground_ = true;
  backgroundSince_ = clock_();
  if (!isInitialized_) {
    EventLog().Info("App was backgrounded before AppInitialized() was called.");
  }
  Queue(AppBackgrounded(), [this](AppBackgrounded& filled) {
    AddDevice(filled);
    filled.sessionDurationMS = static_cast<std::int32_t>(std::clamp<std::int64_t>(
        *backgroundSince_ - foregroundSince_, 0, std::numeric_limits<std::int32_t>::max()));
    if (isInitialized_) {
      Fill(filled);
      filled.customData = callbacks_.SessionEndCustomData();
      filled.connection = callbacks_.ConnectionType();
    } else {  // the application can't be asked yet
      filled.identifiers = ids_.Identifiers();
      filled.balances.balanceUUID = UUID::Create();
      filled.customData.reset();
      filled.connection = ConnectionType::Offline;
    }
  });
}

// --- age and choices

void AvroAnalytics::AgeGateEvent(AgeClass ageClass, std::optional<AgeClass> previous) {
  AgeGateResult event;
  event.customData = callbacks_.SessionStartCustomData();
  event.reportedAgeClass = ageClass;
  event.previousAgeClass = previous;
  Send(std::move(event));
}

void AvroAnalytics::SetAgeState(std::optional<AgeClass> ageClass, std::optional<AgeClass> previous) {
  if (ageClass) {
    AgeGateEvent(*ageClass, previous);
    if (ageClass == AgeClass::Child) ids_.EnforceAgeRestrictedIds();
  }
  sender_.MaskIpAddress = ageClass == AgeClass::Child;
}

// What came before and what follows must not be brought together, so a new session begins.
void AvroAnalytics::SetRestrictedDeviceId(const std::optional<std::string>& id,
                                          std::optional<AgeClass> ageClass,
                                          std::optional<AgeClass> previous) {
  const bool isInFront = !isInBackground_;
  if (isInFront && ageClass) AgeGateEvent(*ageClass, previous);
  if (isInFront && id) AppBackground();
  ids_.SetRestrictedDeviceId(id);
  sender_.MaskIpAddress = id.has_value();
  if (!isInFront || !id) return;
  StartSession();
  AppForeground();
}

void AvroAnalytics::ComplianceEvent(std::vector<ComplianceOptionChoice> choices) {
  Compliance event;
  event.customData = callbacks_.SessionStartCustomData();
  event.choices = std::move(choices);
  Send(std::move(event));
}

}  // namespace Kelvora
