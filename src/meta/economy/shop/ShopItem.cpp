#include "meta/economy/shop/ShopItem.h"

#include "core/extension/Extensions.h"
#include "core/services/Localization.h"
#include "meta/economy/bundles/PopupStickerPackInfo.h"
#include "player/Bundles.h"

namespace Quorvel {

COMPONENT(ShopItem, BaseShopItem,
          FIELDS(iapProductSprites_, goldAmountText_, strikeAmountText_, offerPercentText_, flagText_, offer_,
                 flagGO_, packsHolder_, packs_),
          METHODS(ShowPackInfo))

void ShopItem::UpdateShopItem() {
  BaseShopItem::UpdateShopItem();
  productImage_->SetSprite(PictureOf(iapProductSprites_));
  flagGO_->SetActive(!Entry().flag.empty());
  if (!Entry().flag.empty()) flagText_->SetText(Translate(Entry().flag));
  ShowGold();
  ShowPacks();
}

Bundle ShopItem::Extras() const {
  Bundle extras;
  for (const auto& bundle : {Entry().bundle, Entry().bonus}) {
    if (!bundle) continue;
    if (const int* dice = bundle->goods.Find(GoodTypes::Dice)) extras.goods[GoodTypes::Dice] += *dice;
    for (const auto& [pack, count] : bundle->cardPacks) extras.cardPacks[pack] += count;
  }
  if (HasInvalidCardPackItem(extras)) extras.cardPacks = {};
  return extras;
}

void ShopItem::ShowPacks() {
  const Bundle extras = Extras();
  const bool hasAny = HasAnyGoods(extras, 0);
  packsHolder_->SetActive(hasAny);
  UiRect::Of(Object())->SetSize(1, hasAny ? TallHeight : ShortHeight);
  if (hasAny) packs_->SetFor(extras);
}

void ShopItem::ShowPackInfo() { ShowStickerPackInfo(Extras()); }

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
