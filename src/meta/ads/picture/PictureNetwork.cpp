#include "meta/ads/picture/PictureNetwork.h"

#include "engine/Engine.h"
#include "engine/template/Template.h"
#include "meta/ads/picture/AdPicture.h"

namespace Quorvel::Ads {
namespace {

using AdMob::AdNotice;
using Step = AdNotice::Step;

class PictureAd : public INetworkAd {
 public:
  explicit PictureAd(std::function<void(const AdNotice&)> listener) : listener_(std::move(listener)) {}
  ~PictureAd() override {
    if (picture_) picture_->End();
  }
  void Show() override {
    SceneObject* object = Instantiate("ads/AdPicture");
    picture_ = object ? object->Get<AdPicture>() : nullptr;
    if (!picture_) return listener_({.What = Step::FailedToShow, .Message = "there is no picture"});
    object->GetEngine().KeepAcrossScenes(*object);
    picture_->OnSeen = [listener = listener_] {
      listener({.What = Step::Rewarded});
      listener({.What = Step::Closed});
    };
    listener_({.What = Step::Opening});
  }

 private:
  std::function<void(const AdNotice&)> listener_;
  Handle<AdPicture> picture_;
};

}  // namespace

std::unique_ptr<INetworkAd> PictureNetwork::Load(const AdMob::AdRequest& request,
                                                 std::function<void(const AdNotice&)> listener) {
  const bool isRewarded = request.Type == AdType::RewardedVideo;
  listener({.What = isRewarded ? Step::Loaded : Step::FailedToLoad,
            .Message = isRewarded ? "" : "there are none"});
  return std::make_unique<PictureAd>(std::move(listener));
}

}  // namespace Quorvel::Ads
