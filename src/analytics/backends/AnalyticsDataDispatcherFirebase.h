#pragma once

#include "analytics/AnalyticsEvents.h"
#include "analytics/backends/FirebaseClient.h"

namespace Quorvel {

// Tells a service whose client also brings a configuration, push tokens and crash reports.
class AnalyticsDataDispatcherFirebase : public AnalyticsDataDispatcherBase {
 public:
  // Gets the token, and the part of it that names the device.
  using DeviceTokenCallback =
      std::function<void(const std::string& fullToken, const std::string& deviceToken)>;
  AnalyticsDataDispatcherFirebase(AnalyticsEvents& analytics, DeviceTokenCallback deviceTokenCallback);

  enum class InitializationState { Unknown, Ready, NotReady };
  static InitializationState InitState() { return initState_; }
  // The service's configuration as texts, and what it predicts of the player. An object, empty at first.
  static const Json& FirebaseRemoteConfigJsonData() { return remoteConfig_; }

  void FetchRemoteConfig();

 private:
  static constexpr std::string_view ClassName = "AnalyticsDataDispatcherFirebase";
  using Parameters = std::vector<FirebaseParameter>;

  void Start(IFirebaseClient& client);
  void Abort();
  void RegisterOnEvents();
  void RegisterAds();
  void RegisterPurchases();
  void TakeRemoteConfig();
  void OnMessagingToken(const std::string& token);
  // Both do nothing without the client.
  void LogEvent(const std::string& name, const Parameters& parameters = {}) const;
  void LogEvent(FirebaseName name, const Parameters& parameters = {}) const;
  std::string NameOf(FirebaseName name) const;
  void OnLevelEnded(const AnalyticsLevelData& level, bool isWon);
  void OnItemReceived(const AnalyticsItemReceivedData& data) const;
  void OnPurchaseSucceeded(const AnalyticsIAPData& data) const;

  inline static InitializationState initState_ = InitializationState::Unknown;
  inline static Json remoteConfig_ = Json::MakeObject();

  AnalyticsEvents& events_;
  const DeviceTokenCallback deviceTokenCallback_;
  const std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);
};

}  // namespace Quorvel
