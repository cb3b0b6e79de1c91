#pragma once

#include "meta/economy/shop/BaseShopItem.h"

namespace Quorvel {

// A pack of gold.
class ShopItem : public BaseShopItem {
  COMPONENT_BODY(ShopItem)
 public:
  void UpdateShopItem() override;

 private:
  void ShowGold();

  std::vector<SpriteRef> iapProductSprites_;
  Handle<Label> goldAmountText_, strikeAmountText_, offerPercentText_, flagText_;
  Handle<SceneObject> offer_, flagGO_;
};

}  // namespace Quorvel
