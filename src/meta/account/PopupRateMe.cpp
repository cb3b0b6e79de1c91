#include "meta/account/PopupRateMe.h"

#include "analytics/AnalyticsDataDispatcher.h"
#include "analytics/records/GameRecords.h"
#include "backend/DeploymentSettings.h"
#include "backend/OutsideAnswer.h"
#include "core/Assert.h"
#include "engine/platform/Device.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"

namespace Quorvel {

COMPONENT(PopupRateMe, PopupBase, FIELDS(), METHODS(OnFiveStarsPressed, OnNotFiveStarsPressed))
COMPONENT(PopupRateMeLite, PopupRateMe)

namespace {

IReviewManager::ReviewInfo reviewInfo;

void LogFailure(IReviewManager::ErrorCode code) {
  if (code != IReviewManager::ErrorCode::NoError)
    Log::Error("The store's review fails with code {}", static_cast<int>(code));
}

}  // namespace

bool GoogleReviewManager::CanLaunchReviewFlow() {
  return reviewInfo && Service<IReviewManager>::Get() != nullptr;
}

void GoogleReviewManager::RequestReviewFlowAsync() {
  IReviewManager* store = Service<IReviewManager>::Get();
  if (!store) return;
  store->RequestReviewFlow(
      OnceOnMainThread(std::function([](IReviewManager::ErrorCode code, IReviewManager::ReviewInfo info) {
        LogFailure(code);
        if (code == IReviewManager::ErrorCode::NoError) reviewInfo = std::move(info);
      })));
}

void GoogleReviewManager::LaunchReviewFlowAsync() {
  Assert::IsTrue(CanLaunchReviewFlow(), "reviewInfo != null");
  const auto ticket = std::exchange(reviewInfo, nullptr);
  if (IReviewManager* store = Service<IReviewManager>::Get(); store && ticket)
    store->LaunchReviewFlow(ticket, OnceOnMainThread(std::function(&LogFailure)));
}

void PopupRateMe::Init(PopupManager* popupManager) {
  PopupBase::Init(popupManager);
  GoogleReviewManager::RequestReviewFlowAsync();
}

void PopupRateMe::OnFiveStarsPressed() {
  if (!MayClose()) return;
  if (GoogleReviewManager::CanLaunchReviewFlow() &&
      Guarded("the store's review", &GoogleReviewManager::LaunchReviewFlowAsync)) {
    HandleRated(5, true);
  } else {
    OpenRateMeURL();
  }
  OnCloseButtonClicked();
}

void PopupRateMe::OnNotFiveStarsPressed() {
  if (!MayClose()) return;
  HandleRated(1, false);
  OnCloseButtonClicked();
}

void PopupRateMe::OpenRateMeURL() {
  HandleRated(5, true);
  GetEngine().System<Device>().OpenAddress(DeploymentSettings::Get().StoreLink());
}

void PopupRateMe::HandleRated(int stars, bool sentToStore) {
  Lookups::Progress().RateMeShown.SetValue(true);
  AnalyticsDataDispatcher* analytics = Service<AnalyticsDataDispatcher>::Get();
  if (!analytics) return;
  auto rating = std::make_shared<AnalyticsRatingData>();
  rating->SetStars(stars);
  rating->SetSentToStore(sentToStore);
  rating->SetIsLite(IsLite());
  analytics->FireAppRated(rating, AnalyticsFireMode::Instant);
}

}  // namespace Quorvel
