#include "meta/shop/BaseShopItem.h"

#include "base/Log.h"
#include "meta/shop/PopupBaseShop.h"

namespace Quorvel {

COMPONENT(BaseShopItem, Component, FIELDS(productButton_, productImage_))

void BaseShopItem::OnWake() {
  productButton_->Clicked.SubscribeForever([this] {
    if (shop_ && CheckAndAllowOnBuying()) shop_->Buy(entry_);
  });
}

void BaseShopItem::SetProduct(PopupBaseShop& shop, const ShopEntry& entry) {
  shop_ = &shop;
  entry_ = entry;
  UpdateShopItem();
}

void BaseShopItem::UpdateShopItem() { productButton_->ShowPrice(entry_.product.get()); }

SpriteRef BaseShopItem::PictureOf(const std::vector<SpriteRef>& pictures) const {
  const int last = static_cast<int>(pictures.size()) - 1;
  if (last < 0) return {};
  if (entry_.spriteId < 0 || entry_.spriteId > last)
    Log::Warning("The shop has no picture {} for {}", entry_.spriteId, entry_.bundleId);
  return pictures[static_cast<std::size_t>(std::clamp(entry_.spriteId, 0, last))];
}

}  // namespace Quorvel
