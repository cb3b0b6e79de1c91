#include "sdk/services/AppleAdNetworkService.h"

namespace Kelvora {

using Quorvel::As;

RECORD(AdNetworkPrefs, UseCustomLocalizations, UseExternalAttributionReportEndpoint, EarlyLockWindow1,
       EarlyLockWindow2, EarlyLockWindow3)
RECORD(AppleAdNetworkSettings, (Endpoint, As("endpoint")),
       (ConversionValuePollFrequency, As("conversionValuePollFrequency")),
       (ConversionValuePollDuration, As("conversionValuePollDuration")), (RtsGameName, As("rtsGameName")),
       (DisableAutoAttribution, As("disableAutoAttribution")),
       (DisableConversionValuePolling, As("disableConversionValuePolling")), (UseSkanV4, As("useSkanV4")),
       (EarlyLockWindow1, As("earlyLockWindow1")), (EarlyLockWindow2, As("earlyLockWindow2")),
       (EarlyLockWindow3, As("earlyLockWindow3")), (DisableAgeGate, As("disableAgeGate")))

namespace {
constexpr Logger attributionLog("Kelvora.AppleAdNetworkSdk.NullAppleAdNetworkAnalytics");
}  // namespace

AppleAdNetworkSettings AppleAdNetworkSettings::Create(const DeviceFacts& facts, std::string rtsGameName) {
  const auto prefs = LoadPrefs<AdNetworkPrefs>(facts, std::string(AdNetworkPrefs::Key));
  return {.RtsGameName = std::move(rtsGameName),
          .EarlyLockWindow1 = prefs.EarlyLockWindow1 * Day,
          .EarlyLockWindow2 = prefs.EarlyLockWindow2 * Day,
          .EarlyLockWindow3 = prefs.EarlyLockWindow3 * Day};
}

const std::string& AppleAdNetworkSettings::ServiceEndpoint(const CommonSettings& common) {
  using enum RuntimeEnvironment;
  if (!Endpoint) {
    Endpoint = GenerateServiceUrl(common, "conversion-value", "v1",
                                  common.RuntimeEnvironment == Production ? Production : Staging);
  }
  return *Endpoint;
}

void NullAppleAdNetworkAnalytics::RegisterAttribution() { attributionLog.Info("RegisterAttribution"); }
void NullAppleAdNetworkAnalytics::UpdateConversionScore(std::int32_t score, std::string_view) {
  attributionLog.Info("Conversion Score: {}", score);
}
void NullAppleAdNetworkAnalytics::ShowConsentDialog(TrackingStatus status, const std::string&) {
  constexpr std::array names{"Unsupported", "NotDetermined", "Restricted", "Denied", "Authorized"};
  attributionLog.Info("TrackingStatus: {}", names.at(static_cast<std::size_t>(static_cast<int>(status) + 1)));
}

AppleAdNetworkService::AppleAdNetworkService(CommonServices& common, AppleAdNetworkSettings settings,
                                             std::unique_ptr<IAppleAdNetworkAnalytics> analytics)
    : Settings(std::move(settings)), Analytics(std::move(analytics)), executor_(common.Main) {
  if (!Settings.DisableAutoAttribution) RegisterAppForAdNetworkAttribution();
}

}  // namespace Kelvora
