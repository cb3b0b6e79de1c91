#include "meta/ads/AdIntegration.h"

#include "analytics/AnalyticsEvents.h"
#include "analytics/records/CommerceRecords.h"
#include "base/Text.h"
#include "engine/Engine.h"
#include "meta/ads/AdReports.h"
#include "meta/ads/AdTimeOutHelper.h"
#include "player/configuration/AdsConfiguration.h"
#include "player/Lookups.h"
#include "player/UserSettings.h"

namespace Quorvel::Ads {
namespace {

// Whoever hears one of these goes on without the ad.
constexpr bool IsEnd(BannerResult result) { return result == BannerResult::Destroyed; }
constexpr bool IsEnd(InterstitialResult) { return true; }
constexpr bool IsEnd(RewardedResult result) { return result != RewardedResult::Rewarded; }

}  // namespace

template <class Interface>
double AdIntegration<Interface>::Now() {
  return Engine::Current().UnscaledTime();
}

template <class Interface>
AdType AdIntegration<Interface>::Type() {
  if constexpr (std::is_same_v<Result, BannerResult>) return AdType::Banner;
  return std::is_same_v<Result, RewardedResult> ? AdType::RewardedVideo : AdType::Interstitial;
}

template <class Interface>
bool AdIntegration<Interface>::AllowShow() const {
  if constexpr (std::is_same_v<Result, RewardedResult>) return true;
  return !Lookups::HasPlayer() || !Lookups::Settings().IsPayer.Value();
}

// --- loading

template <class Interface>
bool AdIntegration<Interface>::CanLoad() const {
  return provider_.Initialized() && AllowShow() && !IsBlank(AdUnitId()) && !IsLoaded() && !IsLoading();
}

template <class Interface>
std::string AdIntegration<Interface>::AdUnitId() const {
  const AdsConfiguration& configuration = provider_.Configuration();
  const std::optional<TestAdGroup>& group = configuration.CurrentTestAdGroup;
  if (group && group->type == Type()) return group->adUnitId;
  return configuration.GetAdId(provider_.NetworkType(), Type(), flowIndex_);
}

template <class Interface>
void AdIntegration<Interface>::OnFrame() {
  const auto isDue = [](std::optional<double>& moment) {
    if (!moment || Now() < *moment) return false;
    moment.reset();
    return true;
  };
  if (isDue(loadingTimeOutAt_)) isLoading_ = false;
  if (isDue(nextLoadCheckAt_)) this->LoadAd();
  if (shown_) StepShownAd();
}

// --- showing

template <class Interface>
void AdIntegration<Interface>::ShowAd(const std::string& placement, Callback callback) {
  if (!AllowShow()) {
    if (callback) callback(Result::NotAllowed);
  } else if (!IsLoaded() || IsShowingAd()) {
    this->LoadAd();
    if (callback) callback(Result::NotLoaded);
  } else {
    ShowAdInternal(placement, std::move(callback));
  }
}

template <class Interface>
void AdIntegration<Interface>::AddShowingAd(ShownAd ad) {
  shown_ = std::make_unique<ShownAd>(std::move(ad));
  this->ShowingAdChanged.Raise(true);
}

template <class Interface>
const AdPtr& AdIntegration<Interface>::GetShown() const {
  static const AdPtr none;
  return shown_ ? shown_->Sender : none;
}

template <class Interface>
auto AdIntegration<Interface>::FindShown(const AdPtr& ad) const -> ShownAd* {
  return shown_ && shown_->Sender == ad ? shown_.get() : nullptr;
}

template <class Interface>
void AdIntegration<Interface>::FireCallback(const AdPtr& ad, Result result, bool ignoreHandled) {
  ShownAd* shown = FindShown(ad);
  if (!shown || (!shown->HandledCallbacks.insert(result).second && !ignoreHandled)) return;
  const Callback callback = shown->OnResult;  // it may end the ad
  if (callback) Guarded("result of an ad", [&] { callback(result); });
}

template <class Interface>
void AdIntegration<Interface>::DestroyAd(const AdPtr& ad, Result end) {
  const AdPtr destroyed = ad;  // the reference may be to the one that is forgotten here
  if (!destroyed) return;
  if (loaded_ == destroyed) loaded_.reset();
  destroyed->View.reset();
  if (!FindShown(destroyed)) return;
  const std::unique_ptr<ShownAd> ended = std::move(shown_);
  if (auto* helper = Service<AdTimeOutHelper>::Get()) helper->Deactivate(destroyed.get());
  this->ShowingAdChanged.Raise(false);
  const bool hasHeard =
      std::ranges::any_of(ended->HandledCallbacks, [](Result result) { return IsEnd(result); });
  if (ended->OnResult && !hasHeard) Guarded("end of an ad", [&] { ended->OnResult(end); });
}

// --- ads whose end nobody tells

template <class Interface>
void AdIntegration<Interface>::BeginClosing(ShownAd& ad) {
  ad.OpensBy.reset();
  ad.OverlayAt.reset();
  ad.FramesToClose = MaxDestroyFrameDelay;
  if (auto* helper = Service<AdTimeOutHelper>::Get()) helper->Deactivate(ad.Sender.get());
}

template <class Interface>
void AdIntegration<Interface>::StepShownAd() {
  if (shown_->FramesToClose) {
    if (shown_->CanBeDestroyed || --*shown_->FramesToClose < 0) DestroyAd(shown_->Sender);
    return;
  }
  if (shown_->OpensBy && Now() >= *shown_->OpensBy) return HandleAdTimedOut(false);
  auto* helper = Service<AdTimeOutHelper>::Get();
  if (!helper) return;
  if (shown_->OverlayAt && Now() >= *shown_->OverlayAt) {
    shown_->OverlayAt.reset();
    shown_->IsAwaitingTap = true;
    helper->StartListeningForTimeOut(shown_->Sender.get());
  } else if (shown_->IsAwaitingTap && helper->TimeOutReached(shown_->Sender.get())) {
    HandleAdTimedOut(true);
  }
}

template <class Interface>
void AdIntegration<Interface>::HandleAdTimedOut(bool hasOpened) {
  if constexpr (requires { Result::TimedOut; }) {
    const auto data = GenerateBaseAdData(shown_->Sender);  // while it is known for whom it was shown
    DestroyAd(shown_->Sender, Result::TimedOut);
    this->LoadAd();
    Report(hasOpened ? &AnalyticsEvents::FireAdClosedTimedOut<AnalyticsAdData>
                     : &AnalyticsEvents::FireAdOpeningTimedOut<AnalyticsAdData>,
           data);
  }
}

// --- reports

template <class Interface>
std::shared_ptr<AnalyticsAdData> AdIntegration<Interface>::GenerateBaseAdData(const AdPtr& ad) const {
  auto data = std::make_shared<AnalyticsAdData>();
  data->SetNetwork(std::string(NameOf(provider_.NetworkType())));
  data->SetType(std::string(NameOf(Type())));
  if (!ad) return data;
  if (!ad->UnitId.empty()) data->SetUnitId(ad->UnitId);
  if (!ad->Guid.empty()) data->SetGUID(ad->Guid);
  if (!ad->WaterfallGuid.empty()) data->SetWaterfallGUID(ad->WaterfallGuid);
  if (const auto response = ad->View ? ad->View->Response() : std::nullopt) {
    data->SetClassName(response->MediationAdapterClassName);
    data->SetResponseId(response->ResponseId);
  }
  if (const ShownAd* shown = FindShown(ad)) data->SetPlacement(shown->Placement);
  return data;
}

template <class Interface>
void AdIntegration<Interface>::TriggerLogEvent(std::string_view step, const AdPtr& ad,
                                               std::string_view message) const {
  if (!this->MessageLogged.HasHandlers()) return;
  std::string text = fmt::format("{} :: {} - {}: {}", NameOf(provider_.NetworkType()), NameOf(Type()), step,
                                 ad ? ad->Guid : "");
  if (!message.empty()) text += fmt::format(" with message {}", message);
  text += fmt::format(" at {}", Engine::Current().FrameCount());
  Log::Message("{}", text);
  this->MessageLogged.Raise(text);
}

template class AdIntegration<IBannerAdIntegration>;
template class AdIntegration<IInterstitialAdIntegration>;
template class AdIntegration<IRewardedAdIntegration>;

}  // namespace Quorvel::Ads
