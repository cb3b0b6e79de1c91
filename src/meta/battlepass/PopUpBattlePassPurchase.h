#pragma once

#include "engine/template/Template.h"
#include "engine/text/Label.h"
#include "engine/ui/UiImage.h"
#include "meta/shop/purchase/PopupPurchaseBase.h"
#include "ui/widgets/Countdown.h"

namespace Quorvel {

class PriceButton;

struct BattlePassData : PurchaseBasePopupData {
  enum class Placement { GoldenTicketClicked, EndGamePromotion };
  Placement reason = Placement::GoldenTicketClicked;
};

// Sells the golden pass, and shows what comes with it.
class PopUpBattlePassPurchase : public PopupPurchaseBase {
  COMPONENT_BODY(PopUpBattlePassPurchase)
 public:
  bool CanBeOpened(const PopupData& popupData, PopupSkipResponse& skipResponse) override;
  void SetData(const PopupData& popupData) override;
  PopupData NewData() const override { return std::make_shared<BattlePassData>(); }

 protected:
  void OnFrame() override;

 private:
  std::string PurchaseReason() const override;
  void HandlePurchaseSuccess(const Bundle& bought) override;
  void Refresh() override;
  Routine ShowBought(Bundle bought);

  Handle<Label> infoText_, titleText_;
  Handle<Countdown> timerText_;
  Handle<PriceButton> buyButton_;
  Handle<SceneObject> additionalRewardPanel_, boxItemRewardParent_;
  Handle<UiImage> popupBG_, popupHeader_, rewardChest_, rewardContentPreview_;
  TemplateRef boxItemReward_;
};

}  // namespace Quorvel
