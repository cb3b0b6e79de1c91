#pragma once

#include "meta/shop/BaseShopItem.h"

namespace Quorvel {

// A gift box. What it holds stands behind its information button.
class GemShopItem : public BaseShopItem {
  COMPONENT_BODY(GemShopItem)
 public:
  void UpdateShopItem() override;
  void ShowInfo();

 private:
  bool CheckAndAllowOnBuying() override;

  std::vector<SpriteRef> giftBoxes_, clubGiftBoxes_;
  Handle<Label> itemName_;
};

}  // namespace Quorvel
