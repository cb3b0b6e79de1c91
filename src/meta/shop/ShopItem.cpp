#include "meta/shop/ShopItem.h"

#include "core/extension/Extensions.h"
#include "core/services/Localization.h"
#include "meta/collectables/Album.h"
#include "meta/rewards/bundles/PopupStickerPackInfo.h"
#include "player/Bundles.h"

namespace Quorvel {

COMPONENT(ShopItem, BaseShopItem,
          FIELDS(iapProductSprites_, goldAmountText_, strikeAmountText_, offerPercentText_, flagText_, offer_,
                 flagGO_, packsHolder_, pack_, dicePack_),
          METHODS(ShowPackInfo))

void ShopItem::UpdateShopItem() {
  BaseShopItem::UpdateShopItem();
  productImage_->SetSprite(PictureOf(iapProductSprites_));
  flagGO_->SetActive(!Entry().flag.empty());
  if (!Entry().flag.empty()) flagText_->SetText(Translate(Entry().flag));
  ShowGold();
  ShowPacks();
}

void ShopItem::ShowPacks() {
  pack_->UpdateItem(*Entry().bundle, Entry().bonus.get());
  dicePack_->UpdateItem(*Entry().bundle, Entry().bonus.get());
  packsHolder_->SetActive(pack_->Object().ActiveSelf() || dicePack_->Object().ActiveSelf());
  const bool leavesRoom = Album::CanGrantStickerPacks();  // so that all rows are alike
  UiRect::Of(Object())->SetSize(1, leavesRoom ? TallHeight : ShortHeight);
}

// An album may end while the shop is open: whoever wants its packs sees first that there are none any more.
bool ShopItem::CheckAndAllowOnBuying() {
  const bool hadPacks = pack_->Object().ActiveSelf();
  pack_->UpdateItem(*Entry().bundle, Entry().bonus.get());
  return hadPacks == pack_->Object().ActiveSelf();
}

void ShopItem::ShowPackInfo() {
  Bundle all = *Entry().bundle;
  if (Entry().bonus) Add(all, *Entry().bonus);
  ShowStickerPackInfo(all);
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
