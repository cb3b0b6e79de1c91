#pragma once

#include <strings.h>

#include "sdk/analytics/AnalyticsService.h"
#include "sdk/analytics/records/AdEvents.h"
#include "sdk/services/AppleAdNetworkService.h"

namespace Kelvora {

// Tells the collector. All of it stands here, so that only those who use it need the analytics library.
class AvroAppleAdNetworkAnalytics : public IAppleAdNetworkAnalytics {
 public:
  explicit AvroAppleAdNetworkAnalytics(AnalyticsService& analytics) : analytics_(analytics) {}

  void RegisterAttribution() override {
    analytics_.Send(Call{.callMethod = Method::RegisterAppForAdNetworkAttribution});
  }
  // A reason that the collector doesn't know is left out.
  void UpdateConversionScore(std::int32_t score, std::string_view reason) override {
    Call call{.callMethod = Method::UpdateConversionScore, .conversionScoreUpdateValue = score};
    const auto is = [text = std::string(reason)](const char* name) {
      return ::strcasecmp(text.c_str(), name) == 0;
    };
    if (is("InAppPurchase")) call.conversionScoreUpdateReason = Reason::InAppPurchase;
    if (is("CvService")) call.conversionScoreUpdateReason = Reason::CvService;
    analytics_.Send(std::move(call));
  }
  void ShowConsentDialog(TrackingStatus status, const std::string& idfa) override {
    if (status < TrackingStatus::NotDetermined || status > TrackingStatus::Authorized) return;
    // Both count from NotDetermined on in the same way.
    analytics_.Send(Answer{.adTrackingStatus = static_cast<AnswerStatus>(status), .idfa = idfa});
  }

 private:
  using Call = kl::analytics::event::AppleSkAdNetwork;
  using Method = kl::analytics::event::AppleSkAdNetworkCallMethod;
  using Reason = kl::analytics::event::AppleSkAdNetworkConversionScoreUpdateReason;
  using Answer = kl::analytics::event::AppleAdTrackingTransparency;
  using AnswerStatus = kl::analytics::event::AppleAdTrackingTransparencyStatus;

  AnalyticsService& analytics_;
};

}  // namespace Kelvora
