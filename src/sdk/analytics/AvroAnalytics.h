#pragma once

#include "base/Clock.h"
#include "sdk/analytics/AnalyticsIdentifiers.h"
#include "sdk/analytics/AnalyticsSender.h"
#include "sdk/analytics/Avro.h"
#include "sdk/analytics/AvroJson.h"
#include "sdk/analytics/records/AccountEvents.h"

namespace Kelvora {

// An event that is on its way, for observers.
struct SentEvent {
  UUID EventUuid;
  std::string_view SchemaName;
  int SchemaId;
  const std::string& Bytes;
};

// Through here goes every event. It gets its header, is encoded and handed to the sender.
//
// A session ends when the application was away for longer than the time-out. Events of its own tell when the
// application begins and has ended loading, comes to the front and goes.
class AvroAnalytics {
 public:
  using SteadyClock = std::function<std::int64_t()>;

  AvroAnalytics(const CommonSettings& common, const AnalyticsSettings& settings,
                const AnalyticsCallbacks& callbacks, AnalyticsIdentifiers& ids, AnalyticsSender& sender,
                AnalyticsStatus& status, Executor& executor, SteadyClock clock = Quorvel::Clock::SinceBoot);
  AvroAnalytics(const AvroAnalytics&) = delete;
  ~AvroAnalytics();

  // Fills the header, and what the record tells of the player and his goods. The answer names the event, also
  // when it can't be sent, which is logged.
  template <std::derived_from<kl::analytics::event::EventHeader> T>
  UUID Send(T event) {
    return Queue(std::move(event), [this](T& filled) {
      filled.appBuild = settings_.AppBuild;
      Fill(filled);
    });
  }

  void AppInitialize();  // the application is ready; only the first time counts
  void AppForeground();
  void AppBackground();
  const UUID& SessionUuid() const { return session_; }

  void SetPushNotificationsRestricted(bool isRestricted) { isPushRestricted_ = isRestricted; }
  using AgeClass = kl::analytics::event::AgeClass;
  void SetAgeState(std::optional<AgeClass> ageClass, std::optional<AgeClass> previous);
  void SetRestrictedDeviceId(const std::optional<std::string>& id, std::optional<AgeClass> ageClass,
                             std::optional<AgeClass> previous);
  void ComplianceEvent(std::vector<kl::analytics::event::ComplianceOptionChoice> choices);
  void Flush() { sender_.PrepareMessageBox(true); }

  Quorvel::Event<const SentEvent&> OnEvent;

 private:
  template <class T, class F>
  UUID Queue(T event, F&& fill) {
    event.eventUUID = UUID::Create();
    Guarded(T::SchemaName, [&] {
      Stamp(event);
      fill(event);
      if (IsLogged()) WriteToLog(T::SchemaName, Avro::Readable(event));
      Deliver({event.eventUUID, T::SchemaName, T::SchemaId, Avro::Encode(event)});
    });
    return event.eventUUID;
  }
  template <class T>
  void Fill(T& event) {
    if constexpr (requires { event.identifiers; }) event.identifiers = ids_.Identifiers();
    if constexpr (requires { event.balances = std::nullopt; }) {
      event.balances = callbacks_.GameBalances();
    } else if constexpr (requires { event.balances; }) {
      event.balances = Balances();  // must be there
    }
    if constexpr (requires { event.openMethod; }) event.openMethod = callbacks_.OpenMethod();
    if constexpr (requires { event.playerState; }) event.playerState = callbacks_.PlayerState();
    if constexpr (requires { event.openInfo; }) event.openInfo = callbacks_.OpenInfo();
    if constexpr (requires { event.pushNotificationToken; })
      event.pushNotificationToken = isPushRestricted_ ? std::nullopt : callbacks_.DeviceToken();
    if constexpr (requires { event.advertisingId; }) event.advertisingId = ids_.AdvertisingId();
    if constexpr (requires { event.acceptedGifts; }) {
      if (event.acceptedGifts)
        for (auto& gift : *event.acceptedGifts)
          if (!gift.userId) gift.userId = ids_.UserId();
    }
    // A round began with the goods that the last change before it left.
    if constexpr (T::SchemaName == "RoundEnd") {
      event.preBalanceUUID = itemActionBeforeRound_.value();
    } else if constexpr (requires { event.preBalanceUUID; }) {
      event.preBalanceUUID = lastItemAction_;
    }
  }
  template <class T>
  void AddDevice(T& event) const;

  void Guarded(std::string_view name, const std::function<void()>& send);
  void Stamp(kl::analytics::event::EventHeader& header);
  bool IsLogged() const;
  void WriteToLog(std::string_view name, Quorvel::Json event) const;
  struct Encoded {
    UUID EventUuid;
    std::string_view SchemaName;
    int SchemaId;
    std::string Bytes;
  };
  void Deliver(Encoded event);
  void Remember(const Encoded& event);
  kl::analytics::event::GameBalances Balances() const;
  void Initialize();
  void SendAppInit(kl::analytics::event::AppInitTimeline timeline);
  void AgeGateEvent(AgeClass ageClass, std::optional<AgeClass> previous);
  void CheckSession();
  void StartSession();

  const CommonSettings& common_;
  const AnalyticsSettings& settings_;
  const AnalyticsCallbacks& callbacks_;
  AnalyticsIdentifiers& ids_;
  AnalyticsSender& sender_;
  AnalyticsStatus& status_;
  const SteadyClock clock_;
  const kl::analytics::event::Dictionary<std::string> libraryVersions_;

  UUID session_;
  std::int64_t foregroundSince_ = 0;
  std::optional<std::int64_t> backgroundSince_;
  bool isInitialized_ = false, isInBackground_ = true, isPushRestricted_ = false;
  std::optional<UUID> lastItemAction_, itemActionBeforeRound_;
  // Trouble on the way to the collector travels behind the next event. None while that happens, so that it
  // can't report itself for ever.
  struct ClientError {
    std::string Message;
    std::int64_t EpochMs;  // when it happened, which may be long before the next event
  };
  std::optional<std::vector<ClientError>> clientErrors_ = std::vector<ClientError>();
  std::function<void()> stopStart_;
  Quorvel::Subscription senderError_, boxQueued_;
};

}  // namespace Kelvora
