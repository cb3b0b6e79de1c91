#pragma once

#include "core/types/AdTypes.h"
#include "presentation/popups/PopupBase.h"
#include "ui/widgets/YieldButton.h"

namespace Quorvel {

class GoldPreview;

// Gold for watching an ad, beside the button that collects a popup's gifts. It is in the wallet when the ad
// has been seen, whatever has become of the popup.
class AdGoldOffer {
 public:
  struct Ad {
    RewardedPlacement placement;
    int gold = 0;
    std::string reason, reasonGroup;
  };
  struct Controls {
    Handle<YieldButton> adButton;
    Handle<GoldPreview> preview;     // how much it is
    Handle<UiButton> collectButton;  // stands in the middle while there is no ad
    bool isGoldOnButton = false;     // then the preview shows only while it flies
  };

  // Once, when the popup wakes. Nothing can be collected while the ad runs; showGold comes when it has paid.
  void Bind(PopupBase& popup, const Controls& controls, std::function<void(bool)> setCanCollect,
            std::function<void()> showGold);
  void Offer(std::optional<Ad> ad);  // in this show; none hides the button
  // Not while the player may collect: an ad that loads then would push the button from under his finger.
  void StopWaiting();
  void Withdraw();             // he collects
  CommandDelegate FlyToBar();  // the gold, once it is paid
  void CenterCollectButton(bool isCentered);

 private:
  Routine OnAdButton();
  void AwaitAd(bool hasFailed);

  Handle<PopupBase> popup_;
  Controls controls_;
  std::function<void(bool)> setCanCollect_;
  std::function<void()> showGold_;
  std::optional<Ad> ad_;
  float defaultCollectAnchorX_ = 0;
};

}  // namespace Quorvel
