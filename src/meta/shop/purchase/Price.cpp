/*
 * Decides from a product's price fields what it is paid with; text, availability and button look
 * all follow from that one decision. Money prices come from the store and may be missing for a
 * while, gold prices are worked out from the configuration at each call. A button therefore shows
 * the state of its last ShowPrice and has to be told again after a change.
 */
#include "meta/shop/purchase/Price.h"

#include "core/extension/Extensions.h"
#include "core/services/Localization.h"
#include "core/services/Store.h"
#include "framework/config/GameConfiguration.h"
#include "player/Lookups.h"
#include "ui/widgets/ButtonTapGuard.h"

namespace Quorvel {

COMPONENT(PriceButton, YieldButton,
          FIELDS(moneySprite_, goldSprite_, diamondSprite_, freeSprite_, moneyStyle_, goldStyle_,
                 diamondStyle_, freeStyle_, priceText_))

namespace {

// What the store asks for it. None while it doesn't say.
const StoreProduct* FindSold(const SolitaireProduct& product, bool useCache) {
  const IStorePrices* prices = Service<IStorePrices>::Get();
  const StoreProduct* sold = prices ? prices->GetProductMeta(product.id, useCache) : nullptr;
  return sold && !sold->PriceText.empty() ? sold : nullptr;
}

}  // namespace

PriceKind GetPriceKind(const SolitaireProduct* product) {
  if (!product) return PriceKind::Unsold;
  // The order decides: a product with a store id and 15 diamonds costs money. Only one with no
  // price at all is free.
  if (!product->price.storeId.empty()) return PriceKind::Money;
  // A multiplier that comes to 0 gold makes the product unsold, not free.
  if (product->price.goldMultiplier > 0)
    return GetGoldPrice(*product) > 0 ? PriceKind::Gold : PriceKind::Unsold;
  return product->price.diamonds > 0 ? PriceKind::Diamonds : PriceKind::Free;
}

int GetGoldPrice(const SolitaireProduct& product) {
  // PayGold takes its amount from here too, so button and wallet agree as long as the
  // configuration stays the same.
  return Lookups::Configuration()->GetAdjustedGoldByMultiplier(product.price.goldMultiplier);
}

std::optional<std::string> GetPriceText(const SolitaireProduct* product) {
  switch (GetPriceKind(product)) {
    case PriceKind::Unsold:
      return std::nullopt;
    case PriceKind::Money: {
      const StoreProduct* sold = FindSold(*product, false);
      return sold ? std::optional(sold->PriceText) : std::nullopt;
    }
    case PriceKind::Gold:
      return Extension::AsGoldCoinString(GetGoldPrice(*product));
    case PriceKind::Diamonds:
      return Extension::AsDiamondString(product->price.diamonds);
    case PriceKind::Free:
      return Translate("free_cost");
  }
  return std::nullopt;
}

bool HasPrice(const SolitaireProduct* product) {
  const PriceKind kind = GetPriceKind(product);
  return kind == PriceKind::Money ? FindSold(*product, true) != nullptr : kind != PriceKind::Unsold;
}

void PriceButton::SetLook(const SpriteRef& sprite, const std::string& textStyle) {
  SetButtonEnabledSprite(sprite);
  priceText_->SetStyle(textStyle);
}

void PriceButton::ShowPrice(const SolitaireProduct* product) {
  const auto text = GetPriceText(product);
  isKnown_ = text.has_value();
  switch (GetPriceKind(product)) {
    // An unsold product has no look of its own: it appears as a money button, switched off.
    case PriceKind::Unsold:
    case PriceKind::Money:
      SetLook(moneySprite_, moneyStyle_);
      break;
    case PriceKind::Gold:
      SetLook(goldSprite_, goldStyle_);
      break;
    case PriceKind::Diamonds:
      SetLook(diamondSprite_, diamondStyle_);
      break;
    case PriceKind::Free:
      SetLook(freeSprite_, freeStyle_);
      break;
  }
  // A money product that the store doesn't know yet gives no text: the button says "…" and is off.
  // Once the store says "4,99 €", the next call shows that and switches it on.
  SetText(text.value_or("…"));
  SetInteractable(isKnown_);
  if (auto* guard = Object().Get<ButtonTapGuard>())
    guard->SetEnabled(GetPriceKind(product) != PriceKind::Free);
}

}  // namespace Quorvel
