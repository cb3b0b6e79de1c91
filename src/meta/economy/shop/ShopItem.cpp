#include "meta/economy/shop/ShopItem.h"

#include "core/extension/Extensions.h"
#include "core/services/Localization.h"
#include "player/Bundles.h"

namespace Quorvel {

COMPONENT(ShopItem, BaseShopItem,
          FIELDS(iapProductSprites_, goldAmountText_, strikeAmountText_, offerPercentText_, flagText_, offer_,
                 flagGO_))

void ShopItem::UpdateShopItem() {
  BaseShopItem::UpdateShopItem();
  productImage_->SetSprite(PictureOf(iapProductSprites_));
  flagGO_->SetActive(!Entry().flag.empty());
  if (!Entry().flag.empty()) flagText_->SetText(Translate(Entry().flag));
  ShowGold();
}

// What it brings, as it will be granted. During a sale the amount before it stands beside, struck out.
void ShopItem::ShowGold() {
  const int base = GetGoldValue(*Entry().bundle, Entry().GoldFactor());
  const int total = base + (Entry().bonus ? GetGoldValue(*Entry().bonus, Entry().GoldFactor()) : 0);
  goldAmountText_->SetText(Extension::AsGoldString(total));
  const bool isOffer = base > 0 && base < total;
  offer_->SetActive(isOffer);
  if (!isOffer) return;
  strikeAmountText_->SetText(Extension::AsGoldString(base));
  const int percent = Extension::RoundPercentage((static_cast<double>(total) / base - 1) * 100);
  offerPercentText_->SetText(fmt::format("+{}%", percent));
}

}  // namespace Quorvel
