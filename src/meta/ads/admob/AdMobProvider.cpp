#include "meta/ads/admob/AdMobProvider.h"

#include "analytics/AnalyticsDataDispatcher.h"
#include "backend/privacy/ComplianceHelper.h"
#include "core/services/MainThreadDispatcher.h"
#include "player/configuration/AdsConfiguration.h"

namespace Quorvel::Ads::AdMob {

void AdProvider::SetConsent(bool consent) {
  const auto text = [](bool isTrue) { return isTrue ? "True" : "False"; };
  const bool mayChoose = consent && AllowsChosenAds();
  network_.SetConsent({{1, "gdpr", text(consent)},
                       {1, "gdprConsentString", consent ? "1" : "0"},
                       {2, "consent", text(consent)},
                       {3, "gdpr.consent", text(consent)},
                       {4, "hasUserConsent", text(consent)},
                       {4, "doNotSell", text(!mayChoose)},
                       {5, "gdprStatus", text(consent)},
                       {5, "consentMessageVersion", "v1.0.0"},
                       {5, "ccpaStatus", text(mayChoose)},
                       {2, "do_not_sell", text(!mayChoose)},
                       {3, "privacy.consent", text(mayChoose)}});
}

void AdProvider::InitializeInternally(std::function<void()> callback) {
  const auto onReady = WhileAlive(*this, [this, callback](const OrderedMap<std::string, bool>& adapters) {
    if (Initialized()) return;
    for (const auto& [name, isReady] : adapters) {
      if (!isReady) AnalyticsDataDispatcher::FailedAdMobAdapters.insert(name);
    }
    InitializeAPS();
    callback();
  });
  network_.Initialize([onReady](const OrderedMap<std::string, bool>& adapters) {
    if (auto* mainThread = Service<IMainThreadDispatcher>::Get())
      mainThread->Enqueue([onReady, adapters] { onReady(adapters); });
  });
}

void AdProvider::InitializeAPS() {
  const std::string appId = Configuration().AmazonAppId();
  if (!appId.empty()) network_.InitializeHeaderBidding(appId, Configuration().EnableAmazonTesting());
}

}  // namespace Quorvel::Ads::AdMob
