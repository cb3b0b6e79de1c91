#pragma once

#include "meta/economy/shop/PopupBaseShop.h"

namespace Quorvel {

// The gold shop: packs of gold, and the way to the gift boxes.
class PopupShop : public PopupBaseShop {
  COMPONENT_BODY(PopupShop)
 public:
  void SetData(const PopupData& popupData) override;
  void Rebuild() override;
  void OnGemShopButtonClicked();

 private:
  static bool UnlocksGemShop();

  Handle<SceneObject> gemShopItem_;
};

}  // namespace Quorvel
