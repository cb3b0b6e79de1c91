#pragma once

#include "sdk/common/Services.h"

namespace Kelvora {

enum class TrackingStatus { Unsupported = -1, NotDetermined, Restricted, Denied, Authorized };

// The document "kl-settings/AppleAdNetwork" may change them.
struct AdNetworkPrefs {
  static constexpr std::string_view Key = "AppleAdNetwork", EditorGroup = "appleAdNetwork";
  // For whoever packs the application: the texts of the device's question, and where its reports go.
  bool UseCustomLocalizations = false, UseExternalAttributionReportEndpoint = false;
  std::int32_t EarlyLockWindow1 = 2, EarlyLockWindow2 = 7, EarlyLockWindow3 = 35;  // days
};

// Durations are milliseconds.
struct AppleAdNetworkSettings {
  static constexpr std::int64_t Day = 86'400'000;
  std::optional<std::string> Endpoint;  // of the service for conversion values
  std::int64_t ConversionValuePollFrequency = 60'000, ConversionValuePollDuration = Day;
  std::optional<std::string> RtsGameName;
  bool DisableAutoAttribution = false, DisableConversionValuePolling = false, UseSkanV4 = false;
  std::int64_t EarlyLockWindow1 = 0, EarlyLockWindow2 = 0, EarlyLockWindow3 = 0;  // Create takes the prefs'
  bool DisableAgeGate = false;

  static AppleAdNetworkSettings Create(const DeviceFacts& facts, std::string rtsGameName);
  // Without an Endpoint, the first call makes the maker's own for the environment, which stays.
  const std::string& ServiceEndpoint(const CommonSettings& common);
};

class IAppleAdNetworkAnalytics {
 public:
  virtual ~IAppleAdNetworkAnalytics() = default;
  virtual void RegisterAttribution() = 0;
  virtual void UpdateConversionScore(std::int32_t score, std::string_view reason) = 0;
  virtual void ShowConsentDialog(TrackingStatus status, const std::string& idfa) = 0;
};

// Tells only the log, and not the identifier.
class NullAppleAdNetworkAnalytics : public IAppleAdNetworkAnalytics {
 public:
  void RegisterAttribution() override;
  void UpdateConversionScore(std::int32_t score, std::string_view reason) override;
  void ShowConsentDialog(TrackingStatus status, const std::string& idfa) override;
};

// An age gate says whether the player is old enough to be asked.
inline bool NoAgeGate() { return true; }

// Some stores tell networks which of their ads brought a player, and ask him whether he may be tracked. This
// is the service for all others: nothing is told and nothing is asked, so it needs neither its analytics nor
// its age gate.
class AppleAdNetworkService {
 public:
  // Registers the application, unless the settings forbid it.
  AppleAdNetworkService(
      CommonServices& common, AppleAdNetworkSettings settings,
      std::unique_ptr<IAppleAdNetworkAnalytics> analytics = std::make_unique<NullAppleAdNetworkAnalytics>());

  void RegisterAppForAdNetworkAttribution() {}
  TrackingStatus Status() const { return TrackingStatus::Unsupported; }
  Future<TrackingStatus> ShowTrackingConsentDialog() {
    return CompletedFuture(executor_, TrackingStatus::Unsupported);
  }
  Future<bool> IsTrackingAuthorized() { return CompletedFuture(executor_, false); }

  AppleAdNetworkSettings Settings;
  const std::unique_ptr<IAppleAdNetworkAnalytics> Analytics;
  std::function<bool()> CanConsent = NoAgeGate;  // whatever DisableAgeGate says

 private:
  Executor& executor_;
};

}  // namespace Kelvora
