#pragma once

#include "core/types/Bundle.h"
#include "engine/template/Template.h"
#include "engine/text/Label.h"
#include "engine/ui/UiImage.h"
#include "ui/widgets/Countdown.h"

namespace Quorvel {

class PopupShop;

// The golden battle pass among the packs of gold, in the colours of its season.
class CustomShopItem : public Component {
  COMPONENT_BODY(CustomShopItem)
 public:
  // Shows itself while the player may buy the pass, else it hides.
  void Refresh(PopupShop& shop);
  bool Sells(const Bundle& bundle) const { return bundle_ && bundle_->id == bundle.id; }
  void OnBuyButtonClicked();

 private:
  Handle<UiImage> title_, pricetag_, shopPanelBg_;
  Handle<Label> titleText_, priceTagText_;
  Handle<Countdown> timeLeft_;
  Handle<SceneObject> rewardItemParent_;
  TemplateRef rewardItemTemplate_;
  Handle<PopupShop> baseShop_;
  std::shared_ptr<const Bundle> bundle_;
};

// Where the player is on the map, and the pass has something to show him: it opens.
void ShowBattlePassAfterPurchase();

}  // namespace Quorvel
