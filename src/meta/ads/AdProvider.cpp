/*
 * Starts an ad network once and then asks for its first ads. Initialize passes the consent on
 * before InitializeInternally starts the network, whose callback leads to OnInitialized. There the
 * loads are requested, both fullscreen kinds are joined into one event, and the end is reported
 * with the adapters that failed.
 */
#include "meta/ads/AdProvider.h"

#include "analytics/AnalyticsDataDispatcher.h"
#include "backend/privacy/CmpUtils.h"
#include "core/services/InitializationReports.h"

namespace Quorvel::Ads {

void AdProvider::Initialize() {
  // The exchange marks the start as running, so a second call before the callback returns here
  // too.
  if (isInitialized_ || std::exchange(isInitializing_, true)) return;
  FireStateChanged("AdProvider", InitializationState::Initializing);
  SetConsent(CmpUtils::Instance().MayTellOthers());
  InitializeInternally([this] { OnInitialized(); });
}

// The first loads come before it counts as initialised, so they are refused and follow some seconds later.
void AdProvider::OnInitialized() {
  Banner().LoadAd();
  Interstitial().LoadAd();
  Rewarded().LoadAd();
  // The bool is ignored and both kinds are asked again, so one that ends can't hide that the other
  // is still showing.
  const auto onShowingChanged = [this](bool) { ShowingFullscreenAdChanged.Raise(IsShowingFullscreenAd()); };
  interstitialShown_ = Interstitial().ShowingAdChanged.Subscribe(onShowingChanged);
  rewardedShown_ = Rewarded().ShowingAdChanged.Subscribe(onShowingChanged);
  isInitialized_ = true;
  isInitializing_ = false;
  FireStateChanged(
      "AdProvider", InitializationState::Initialized,
      {{"failedToInit", fmt::format("{}", fmt::join(AnalyticsDataDispatcher::FailedAdMobAdapters, ", "))}});
}

}  // namespace Quorvel::Ads
