#pragma once

#include "core/types/Placements.h"
#include "engine/animation/Animator.h"
#include "engine/text/Label.h"
#include "meta/shop/purchase/PopupPurchaseBase.h"
#include "presentation/popups/PopupOf.h"
#include "ui/widgets/Countdown.h"
#include "view/AnimationValuesProvider.h"

namespace Quorvel {

class BundleContents;
class PiggyBank;
class PriceButton;

struct PiggyItemsInfoData : PopupBaseData {
  Bundle bundle;
};
// All that comes with the piggy's gold.
class PopupPiggyItemsInfo : public PopupOf<PiggyItemsInfoData> {
  COMPONENT_BODY(PopupPiggyItemsInfo)
 private:
  void Fill(const PiggyItemsInfoData& data) override;
  Handle<BundleContents> items_;
};

struct PiggyData : PurchaseBasePopupData {
  Placements reason = Placements::None;
  std::function<void(bool)> onBoughtAction;
};

// What is in the piggy, what is still missing, and the button that opens it. Before that it answers taps.
class PopupPiggyBankStatus : public PopupPurchaseBase {
  COMPONENT_BODY(PopupPiggyBankStatus)
 public:
  static constexpr float PopupHeightWithItems = 1730, PopupHeightWithoutItems = 1560;
  static constexpr const char *TriggerSmall = "Small", *TriggerMedium = "Medium", *TriggerBig = "Big",
                              *TriggerTap = "Tap";

  bool CanBeOpened(const PopupData& popupData, PopupSkipResponse& skipResponse) override;
  void SetData(const PopupData& popupData) override;
  PopupData NewData() const override { return std::make_shared<PiggyData>(); }
  void Tap();
  void ShowInfoPanel();
  void ShowMoreItems();

 protected:
  void OnFrame() override;

 private:
  std::string PurchaseReason() const override { return "PiggyBankPurchase"; }
  void CompleteOrder(PurchaseOrder& order) const override;
  void HandlePurchaseSuccess(const Bundle& bought) override;
  void Refresh() override;
  void ShowState();

  Handle<Label> goldText_, speechText_, preBuyInfoText_;
  Handle<SceneObject> speechBubble_, preBuyInfo_, tapArea_;
  Handle<UiRect> background_;  // lower without anything beside the gold
  std::shared_ptr<const View::AnimationValuesProvider> animProvider_;
  Handle<UiRect> fill_, minMark_;  // how full it is, and from where on it may be opened
  Handle<Animator> piggyAnimator_;
  Handle<PriceButton> buyButton_;
  Handle<BundleContents> items_;
  Handle<Countdown> timeLeft_;

  int shownGold_ = 0, minGold_ = 0, fullGold_ = 0;
  double nextTap_ = 0;
};

}  // namespace Quorvel
