#include "meta/ads/admob/AdMobIntegration.h"

#include "analytics/AnalyticsEvents.h"
#include "analytics/records/CommerceRecords.h"
#include "backend/privacy/ComplianceHelper.h"
#include "core/AppVersion.h"
#include "core/services/DeveloperTools.h"
#include "core/services/MainThreadDispatcher.h"
#include "engine/Engine.h"
#include "engine/platform/Device.h"
#include "meta/ads/AdReports.h"
#include "player/configuration/AdsConfiguration.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"
#include "sdk/common/UUID.h"

namespace Quorvel::Ads::AdMob {

ENUM(AdNotice::Step, Loaded, FailedToLoad, Opening, Rewarded, Closed, FailedToShow, Paid)

template <class Interface>
std::string AdIntegration<Interface>::NewGuid() {
  return Kelvora::UUID::Create().ToGuid();
}

// --- loading

template <class Interface>
void AdIntegration<Interface>::LoadAd() {
  constexpr double untilNextTry = 5, longestLoad = 30;
  if (!this->CanLoad()) {
    this->nextLoadCheckAt_ = this->Now() + untilNextTry;
    return;
  }
  this->nextLoadCheckAt_.reset();
  this->isLoading_ = true;
  this->loadingTimeOutAt_ = this->Now() + longestLoad;
  if (loading_) loading_->View.reset();  // was given up

  const std::string unitId = this->AdUnitId();
  const auto ad = std::make_shared<Ad>(IsBanner ? "" : unitId, NewGuid(), waterfallGuid_, this->flowIndex_);
  loading_ = ad;
  const auto onNotice = WhileAlive(*this, [this, ad](const AdNotice& notice) { OnNotice(ad, notice); });
  ad->View = network_.Load(MakeRequest(unitId), [onNotice](const AdNotice& notice) {
    if (auto* mainThread = Service<IMainThreadDispatcher>::Get())
      mainThread->Enqueue([onNotice, notice] { onNotice(notice); });
  });
  if constexpr (IsBanner) {
    const auto data = this->GenerateBaseAdData(ad);
    data->SetFlowIndex(ad->FlowIndex);
    Report(&AnalyticsEvents::FireAdLoading<AnalyticsAdData>, data);
  }
}

template <class Interface>
AdRequest AdIntegration<Interface>::MakeRequest(const std::string& unitId) const {
  AdRequest request{.Type = this->Type(), .UnitId = unitId};
  request.Extras["appVersion"] = AppVersion();
  request.Extras["device"] = Engine::Current().System<Device>().GetFacts().Model;
  request.Extras["maxUnlockedLevel"] =
      fmt::format("{}", Lookups::HasPlayer() ? Lookups::Progress().CurrentLevelNumber() : 1);
  if (!AllowsChosenAds()) request.Extras["npa"] = "1";
  if (!IsAmazon()) return request;
  request.Bidding.emplace(this->provider_.Configuration().GetAmazonAdUUID(this->Type()));
  if (this->Type() != AdType::RewardedVideo) request.Bidding->Privacy["us_privacy"] = "1YNN";
  if (this->Type() != AdType::Banner) request.Bidding->Privacy["aps_privacy"] = "1N--";
  return request;
}

template <class Interface>
bool AdIntegration<Interface>::IsAmazon() const {
  const AdsConfiguration& configuration = this->provider_.Configuration();
  return !configuration.AmazonAppId().empty() && network_.IsHeaderBiddingInitialized() &&
         !configuration.GetAmazonAdUUID(this->Type()).empty();
}

template <class Interface>
void AdIntegration<Interface>::SetFlowIndex(int index) {
  if (index == 0) waterfallGuid_ = NewGuid();
  this->flowIndex_ = index;
}

// --- showing

template <class Interface>
void AdIntegration<Interface>::ShowAdInternal(const std::string& placement, Callback callback) {
  const AdPtr ad = this->GetLoaded();
  constexpr bool hasReward = std::is_same_v<Result, RewardedResult>;
  this->AddShowingAd(
      {.Sender = ad,
       .Placement = placement,
       .OnResult = std::move(callback),
       .CanBeDestroyed = !hasReward,
       .OpensBy = IsBanner ? std::nullopt : std::optional(this->Now() + this->OpeningTimeOut)});
  Report(&AnalyticsEvents::FireAdShowAttempt<AnalyticsAdData>, this->GenerateBaseAdData(ad));
  if constexpr (!IsBanner) ad->View->Show();
}

// --- what the network reports

template <class Interface>
void AdIntegration<Interface>::OnNotice(const AdPtr& ad, const AdNotice& notice) {
  using enum AdNotice::Step;
  this->TriggerLogEvent(NameOf(notice.What), ad, notice.Message);
  const Data data = this->GenerateBaseAdData(ad);
  switch (notice.What) {
    case Loaded:
      return OnAdLoaded(ad, data);
    case FailedToLoad:
      data->SetMessage(notice.Message);
      return OnAdFailedToLoad(ad, data);
    case Opening:
      return OnAdOpening(ad, data);
    case Rewarded:
      return OnUserEarnedReward(ad, data);
    case Closed:
      return OnAdClosed(ad, data);
    case FailedToShow:
      data->SetMessage(notice.Message);
      return OnAdFailedToShow(ad, data);
    case Paid:
      data->SetPrecision(notice.Value ? std::optional(notice.Value->Precision) : std::nullopt);
      data->SetValue(notice.Value ? std::optional(notice.Value->Value) : std::nullopt);
      data->SetCurrencyCode(notice.Value ? std::optional(notice.Value->CurrencyCode) : std::nullopt);
      return Report(&AnalyticsEvents::FireAdPaid<AnalyticsAdData>, data);
  }
}

// Only one load at a time counts: an answer that nobody waits for any more changes nothing.
template <class Interface>
void AdIntegration<Interface>::OnAdLoaded(const AdPtr& ad, const Data& data) {
  if (ad != loading_) return;
  loading_.reset();
  this->loadingTimeOutAt_.reset();
  this->isLoading_ = false;
  this->SetLoaded(ad);
  SetFlowIndex(0);
  failedCount_ = 0;
  data->SetFlowIndex(ad->FlowIndex);
  if constexpr (!IsBanner) {
    Report(&AnalyticsEvents::FireAdLoading<AnalyticsAdData>, std::make_shared<AnalyticsAdData>(*data));
  }
  this->AdLoaded.Raise();
  Report(&AnalyticsEvents::FireAdLoaded<AnalyticsAdData>, data);
}

template <class Interface>
void AdIntegration<Interface>::OnAdFailedToLoad(const AdPtr& ad, const Data& data) {
  if (ad != loading_) return;
  loading_.reset();
  this->loadingTimeOutAt_.reset();
  this->isLoading_ = false;
  ad->View.reset();
  data->SetFlowIndex(ad->FlowIndex);
  const AdsConfiguration& configuration = this->provider_.Configuration();
  if (!configuration.CurrentTestAdGroup) {
    constexpr double longerWait = 15;
    constexpr int longestWait = 4;
    const auto idCount =
        static_cast<int>(configuration.GetAdIds(this->provider_.NetworkType(), this->Type()).size());
    const int next = this->flowIndex_ + 1;
    SetFlowIndex(idCount > 0 ? next % idCount : next);
    if (this->flowIndex_ != 0) {
      LoadAd();
    } else {
      this->nextLoadCheckAt_ = this->Now() + longerWait * std::min(failedCount_++, longestWait);
    }
  }
  Report(&AnalyticsEvents::FireAdFailedToLoad<AnalyticsAdData>, data);
}

template <class Interface>
void AdIntegration<Interface>::OnAdOpening(const AdPtr& ad, const Data& data) {
  auto* shown = this->FindShown(ad);
  if (shown && shown->OpensBy) {  // the first time
    shown->OpensBy.reset();
    shown->OverlayAt = this->Now() + this->ClosedTimeOut;
  }
  if constexpr (IsBanner) {  // it would cover what developers read there
    if (auto* tools = Service<IDeveloperTools>::Get()) tools->SetConsoleVisible(!tools->IsConsoleVisible());
  }
  Report(&AnalyticsEvents::FireAdOpening<AnalyticsAdData>, data);
}

template <class Interface>
void AdIntegration<Interface>::OnUserEarnedReward(const AdPtr& ad, const Data& data) {
  if constexpr (requires { Result::Rewarded; }) {
    if (auto* shown = this->FindShown(ad)) shown->CanBeDestroyed = true;
    this->FireCallback(ad, Result::Rewarded);
    Report(&AnalyticsEvents::FireAdRewarded<AnalyticsAdData>, data);
  }
}

// The ad is held until its end has been told, so the next load is refused here and follows some seconds
// later.
template <class Interface>
void AdIntegration<Interface>::OnAdClosed(const AdPtr& ad, const Data& data) {
  if constexpr (!IsBanner) {
    auto* shown = this->FindShown(ad);
    if (shown && !shown->FramesToClose) this->BeginClosing(*shown);
    LoadAd();
  }
  Report(&AnalyticsEvents::FireAdClosed<AnalyticsAdData>, data);
}

template <class Interface>
void AdIntegration<Interface>::OnAdFailedToShow(const AdPtr& ad, const Data& data) {
  if constexpr (requires { Result::NotShown; }) {
    if (this->FindShown(ad)) {
      this->DestroyAd(ad, Result::NotShown);
      LoadAd();
    }
    Report(&AnalyticsEvents::FireAdFailedToShow<AnalyticsAdData>, data);
  }
}

template class AdIntegration<IBannerAdIntegration>;
template class AdIntegration<IInterstitialAdIntegration>;
template class AdIntegration<IRewardedAdIntegration>;

}  // namespace Quorvel::Ads::AdMob
