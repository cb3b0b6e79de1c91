#pragma once

#include "presentation/popups/PopupOf.h"
#include "ui/widgets/YieldButton.h"
#include "view/AssetProvider.h"

namespace Quorvel {

struct PopUpCardDrawAdData : PopupBaseData {
  std::function<void()> AdResultCallback;  // deals the cards when the ad has been seen
};

// Offers more cards for an ad, when no move is left and few cards are.
class PopUpCardDrawAd : public PopupOf<PopUpCardDrawAdData> {
  COMPONENT_BODY(PopUpCardDrawAd)
 public:
  void OnCloseButtonClicked() override;

 protected:
  void OnWake() override;

 private:
  void Fill(const PopUpCardDrawAdData& data) override;
  Routine OnCardDrawAd();

  Handle<YieldButton> continueButton_;
  Handle<Label> description_;
  Handle<UiImage> rewardedCardFront_;
  std::vector<Handle<SceneObject>> rewardedCardBacks_;
  std::shared_ptr<const View::AssetProvider> assetProvider_;
};

}  // namespace Quorvel
