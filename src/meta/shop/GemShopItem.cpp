#include "meta/shop/GemShopItem.h"

#include "core/services/Localization.h"
#include "meta/clubs/ClubSettings.h"
#include "meta/shop/PopupGemShopItemsInfo.h"
#include "player/Lookups.h"
#include "player/UserSettings.h"
#include "presentation/popups/MessagePopups.h"
#include "presentation/popups/PopupManager.h"

namespace Quorvel {

COMPONENT(GemShopItem, BaseShopItem, FIELDS(giftBoxes_, clubGiftBoxes_, itemName_), METHODS(ShowInfo))

void GemShopItem::UpdateShopItem() {
  BaseShopItem::UpdateShopItem();
  productImage_->SetSprite(PictureOf(Entry().IsClubItem() ? clubGiftBoxes_ : giftBoxes_));
  itemName_->SetText(Translate(Entry().locaTag));
}

bool GemShopItem::CheckAndAllowOnBuying() {
  if (!Entry().IsClubItem() || Lookups::Club().IsInClub()) return true;
  const auto message = std::make_shared<MessageData>();
  message->headerText = Translate("pu_gemShop_friendshipSection");
  message->messageText = Translate("pu_gemShop_clubMessage");
  PopupManager::Instance().ShowPopup<PopupMessage>(message);
  return false;
}

void GemShopItem::ShowInfo() {
  auto info = std::make_shared<GemShopItemsInfoData>();
  info->bundle = Entry().bundle;
  info->headerText = Translate(Entry().locaTag);
  PopupManager::Instance().ShowPopup(
      Entry().IsClubItem() ? PopupGemShopClubItemsInfo::StaticClass() : PopupGemShopItemsInfo::StaticClass(),
      info);
}

}  // namespace Quorvel
