#pragma once

#include "sdk/analytics/AnalyticsCallbacks.h"
#include "sdk/analytics/AnalyticsSettings.h"
#include "sdk/common/Future.h"
#include "sdk/common/Platform.h"
#include "sdk/common/Storage.h"

namespace Kelvora {

// Which identifiers stand in events. They come from the program (SetIdentifier), which has the last word,
// from providers, the device, and the application's callback. Worked out anew when something may have
// changed.
class AnalyticsIdentifiers {
 public:
  using IdType = kl::analytics::event::IdType;
  using Identifier = kl::analytics::event::Identifier;
  using Provider = std::function<Future<IdentifierMap>()>;

  AnalyticsIdentifiers(const AnalyticsCallbacks& callbacks, PlatformIdentifiers& platform,
                       const AnalyticsSettings& settings, StorageDictionary storage, Executor& executor);
  AnalyticsIdentifiers(const AnalyticsIdentifiers&) = delete;

  std::optional<Identifier> DeviceId();
  std::optional<Identifier> UserId();
  std::optional<Identifier> AdvertisingId();
  std::vector<Identifier> Identifiers();

  // Nothing takes the identifier away.
  void SetIdentifier(IdType type, const std::optional<std::string>& id);
  // Later providers win over earlier ones. A provider is asked as long as the answer is kept.
  [[nodiscard]] std::shared_ptr<void> AddIdentifierProvider(Provider provider);
  void RefreshIdentifiers();  // the application's callback may answer otherwise now
  void AppInitialized() { isAppInitialized_ = true; }

  // For players whose own identifiers must not be used: stands in the place of all of them.
  void SetRestrictedDeviceId(const std::optional<std::string>& id);
  void EnforceAgeRestrictedIds();  // for the rest of the run
  static inline std::vector<IdType> AgeRestrictedIds;

  // Both stand in each event and outlive the program.
  const std::optional<UUID>& OptimizationEvaluationUuid() const { return optimizerUuid_; }
  void SetOptimizationEvaluationUuid(const std::optional<UUID>& value);
  const std::optional<std::string>& ConfigFingerprint() const { return configFingerprint_; }
  void SetConfigFingerprint(const std::optional<std::string>& value);

 private:
  void RefreshPlatformIdentifiers();
  void Update();
  void Compute(const IdentifierMap& given);
  std::optional<Identifier> First(const std::vector<IdType>& precedence);

  const AnalyticsCallbacks& callbacks_;
  PlatformIdentifiers& platform_;
  StorageDictionary storage_;
  Executor& executor_;
  std::vector<IdType> deviceIds_, userIds_, advertisingIds_;
  IdentifierMap given_, current_;
  std::optional<IdType> advertisingType_;  // of the one that the device has told
  std::vector<std::weak_ptr<Provider>> providers_;
  std::optional<Identifier> restricted_;
  std::optional<UUID> optimizerUuid_;
  std::optional<std::string> configFingerprint_;
  bool isAppInitialized_, isStale_ = true, isAgeRestricted_ = false, isAsking_ = false;
  Quorvel::Subscription platformChanged_;
  std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);
};

}  // namespace Kelvora
