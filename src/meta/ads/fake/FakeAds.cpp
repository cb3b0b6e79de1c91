#include "meta/ads/fake/FakeAds.h"

#include "core/extension/EnumUtil.h"
#include "engine/template/Template.h"
#include "framework/DataFramework.h"
#include "meta/ads/fake/PopupFakeAd.h"
#include "presentation/flow/ShowAndWait.h"

namespace Quorvel::Ads::Fake {
namespace {

// A plain bar on a canvas of its own.
class BannerView : public INetworkAd {
 public:
  BannerView() : canvas_(Instantiate("Core/FakeBanner")) {
    canvas_->GetEngine().KeepAcrossScenes(*canvas_);
    Hide();
  }
  ~BannerView() override {
    if (canvas_) canvas_->Destroy();
  }
  void Show() override { canvas_->SetActive(true); }
  void Hide() override { canvas_->SetActive(false); }
  BannerRect Rect() const override {
    const glm::vec2 place = Image().AnchoredPosition(), size = Image().SizeDelta();
    return {place.x, place.y, size.x, size.y};
  }
  void SetRect(const BannerRect& rect) override {
    Image().SetAnchoredPosition({rect.x, rect.y});
    Image().SetSizeDelta({rect.width, rect.height});
  }

 private:
  UiRect& Image() const { return *UiRect::Of(*canvas_->Find("image")); }
  Handle<SceneObject> canvas_;
};

}  // namespace

template <class Interface>
bool AdIntegration<Interface>::CanLoad() const {
  return DataFramework::AllowFakeAds() && !this->IsLoaded();
}

template <class Interface>
void AdIntegration<Interface>::LoadAd() {
  if (!CanLoad()) return;
  const auto ad = std::make_shared<Ad>();
  if constexpr (std::is_same_v<Interface, IBannerAdIntegration>) ad->View = std::make_unique<BannerView>();
  this->SetLoaded(ad);
  this->AdLoaded.Raise();
}

template <class Interface>
void AdIntegration<Interface>::ShowAdInternal(const std::string& placement, Callback callback) {
  using Result = typename Base::Result;
  const AdPtr ad = this->GetLoaded();
  this->AddShowingAd({.Sender = ad, .Placement = placement, .OnResult = std::move(callback)});
  if constexpr (!std::is_same_v<Interface, IBannerAdIntegration>) {
    const auto data = std::make_shared<FakeAdData>();
    data->callback = WhileAlive(*this, [this, ad](const std::string& result) {
      this->FireCallback(ad, Extension::ParseEnum<Result>(result), true);
    });
    data->openTimeout = WhileAlive(*this, [this, ad] {
      if (auto* shown = this->FindShown(ad)) shown->OpensBy = this->Now() + this->OpeningTimeOut;
    });
    data->closeTimeout = WhileAlive(*this, [this, ad] {
      if (auto* shown = this->FindShown(ad)) shown->OverlayAt = this->Now() + this->ClosedTimeOut;
    });
    constexpr bool isRewarded = std::is_same_v<Result, RewardedResult>;
    const ClassInfo& popup =
        isRewarded ? PopupFakeRewardedAd::StaticClass() : PopupFakeInterstitialAd::StaticClass();
    // However the popup ends, or when it can't be shown, the ad has ended.
    Commands::RunOnUnscaled(
        Commands::Sequence(ShowAndWait(popup, data),
                           Commands::Do(WhileAlive(*this, [this, ad] { this->DestroyAd(ad); }))),
        PopupManager::Instance());
  }
}

template class AdIntegration<IBannerAdIntegration>;
template class AdIntegration<IInterstitialAdIntegration>;
template class AdIntegration<IRewardedAdIntegration>;

}  // namespace Quorvel::Ads::Fake
