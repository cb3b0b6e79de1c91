#pragma once

#include "core/types/AdTypes.h"
#include "presentation/popups/PopupBase.h"
#include "ui/widgets/YieldButton.h"

namespace Quorvel {

class GoldPreview;

// Gold for watching an ad, above the button that collects a popup's gifts. It is in the wallet when the ad
// has been seen, whatever has become of the popup.
class AdGoldOffer {
 public:
  struct Ad {
    RewardedPlacement placement;
    int gold = 0;
    std::string reason, reasonGroup;
  };

  // Once, when the popup wakes. The preview is the gold on its way. Nothing can be collected while the ad
  // runs; showGold comes when it has paid.
  void Bind(PopupBase& popup, YieldButton& adButton, GoldPreview& preview, UiButton& collectButton,
            std::function<void(bool)> setCanCollect, std::function<void()> showGold);
  void Offer(std::optional<Ad> ad);  // in this show; none hides the button
  // Not while the player may collect: an ad that loads then would appear beside his finger.
  void StopWaiting();
  void Withdraw();             // he collects
  CommandDelegate FlyToBar();  // the gold, once it is paid

 private:
  Routine OnAdButton();
  void AwaitAd(bool hasFailed);

  Handle<PopupBase> popup_;
  Handle<YieldButton> adButton_;
  Handle<GoldPreview> preview_;
  Handle<UiButton> collectButton_;
  std::function<void(bool)> setCanCollect_;
  std::function<void()> showGold_;
  std::optional<Ad> ad_;
};

}  // namespace Quorvel
