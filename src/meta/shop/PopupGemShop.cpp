#include "meta/shop/PopupGemShop.h"

#include "core/extension/Extensions.h"
#include "core/services/Localization.h"
#include "core/types/GiftBoxes.h"
#include "framework/config/GameConfiguration.h"
#include "meta/shop/purchase/Price.h"
#include "player/Lookups.h"
#include "presentation/popups/PopupManager.h"

namespace Quorvel {

COMPONENT(PopupGemShop, PopupBaseShop, FIELDS(giftsHeaderText_, clubGiftsHeaderText_))

void PopupGemShop::Rebuild() {
  const auto config = Lookups::Configuration();
  ShowProducts(config->userInterface.gemShop.products);
  giftsHeaderText_->SetText(
      Extension::AsAssetString(Translate(GiftsHeaderLocTag), SpriteAsset::SinglePlayerIcon, true));
  clubGiftsHeaderText_->SetText(
      Extension::AsAssetString(Translate(ClubGiftsHeaderLocTag), SpriteAsset::ClubMembersIcon, true));
  const auto clubItem = std::ranges::find_if(Entries(), &ShopEntry::IsClubItem);
  giftsHeaderText_->Object().SetActive(!std::ranges::all_of(Entries(), &ShopEntry::IsClubItem));
  clubGiftsHeaderText_->Object().SetActive(clubItem != Entries().end());
  if (clubItem == Entries().end()) return;
  const auto first = static_cast<std::size_t>(clubItem - Entries().begin());
  clubGiftsHeaderText_->Object().SetSiblingIndex(0);  // so that it doesn't count itself
  clubGiftsHeaderText_->Object().SetSiblingIndex(List()[first].SiblingIndex() - 1);
}

bool PopupGemShop::Sells(const SolitaireProduct& product) const {
  return GetPriceKind(&product) == PriceKind::Diamonds;
}

// The box opens over the map.
void PopupGemShop::ShowBundlePopups(const ShopEntry& entry, const Bundle& bundle, const std::string& header) {
  const ChestType box = GiftBoxOf(entry.spriteId, entry.IsClubItem());
  OnCloseButtonClicked();
  PopupManager::Instance().ShowBundlePopups(
      bundle, {.headerText = header, .chestType = box, .wasBoughtInShop = true});
}

}  // namespace Quorvel
