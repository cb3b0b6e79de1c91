#pragma once

#include "core/types/Placements.h"
#include "engine/animation/Animator.h"
#include "engine/text/Label.h"
#include "meta/economy/purchase/PopupPurchaseBase.h"
#include "ui/widgets/Countdown.h"

namespace Quorvel {

class BundleContents;
class PiggyBank;
class PriceButton;

struct PiggyData : PurchaseBasePopupData {
  Placements reason = Placements::None;
  std::function<void(bool)> onBoughtAction;
};

// What is in the piggy, what is still missing, and the button that opens it. Before that it answers taps.
class PopupPiggyBankStatus : public PopupPurchaseBase {
  COMPONENT_BODY(PopupPiggyBankStatus)
 public:
  static constexpr const char *TriggerSmall = "Small", *TriggerMedium = "Medium", *TriggerBig = "Big",
                              *TriggerTap = "Tap";

  bool CanBeOpened(const PopupData& popupData, PopupSkipResponse& skipResponse) override;
  void SetData(const PopupData& popupData) override;
  PopupData NewData() const override { return std::make_shared<PiggyData>(); }
  void Tap();
  void ShowInfoPanel();

 private:
  std::string PurchaseReason() const override { return "PiggyBankPurchase"; }
  void CompleteOrder(PurchaseOrder& order) const override;
  void HandlePurchaseSuccess(const Bundle& bought) override;
  void ShowState();

  Handle<Label> goldText_, speechText_, preBuyInfoText_;
  Handle<SceneObject> speechBubble_, preBuyInfo_;
  Handle<UiRect> fill_, minMark_;  // how full it is, and from where on it may be opened
  Handle<Animator> piggyAnimator_;
  Handle<PriceButton> buyButton_;
  Handle<BundleContents> items_;
  Handle<Countdown> timeLeft_;

  int shownGold_ = 0, minGold_ = 0, fullGold_ = 0;
};

}  // namespace Quorvel
