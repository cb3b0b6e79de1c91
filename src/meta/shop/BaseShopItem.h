#pragma once

#include "engine/text/Label.h"
#include "engine/ui/UiImage.h"
#include "meta/shop/purchase/Price.h"
#include "meta/shop/ShopEntry.h"

namespace Quorvel {

class PopupBaseShop;

// A row of a shop's list: what it sells, and the button that buys it.
class BaseShopItem : public Component {
  COMPONENT_BODY(BaseShopItem)
 public:
  void SetProduct(PopupBaseShop& shop, const ShopEntry& entry);
  virtual void UpdateShopItem();
  const ShopEntry& Entry() const { return entry_; }

 protected:
  void OnWake() override;
  virtual bool CheckAndAllowOnBuying() { return true; }
  // The picture of a number from the configuration; the nearest one there is for a number beyond them.
  SpriteRef PictureOf(const std::vector<SpriteRef>& pictures) const;

  Handle<PriceButton> productButton_;
  Handle<UiImage> productImage_;

 private:
  Handle<PopupBaseShop> shop_;
  ShopEntry entry_;
};

}  // namespace Quorvel
