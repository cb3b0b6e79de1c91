#pragma once

#include "meta/shop/PopupBaseShop.h"

namespace Quorvel {

// Gift boxes for diamonds: for the player himself, and such that a whole club shares.
class PopupGemShop : public PopupBaseShop {
  COMPONENT_BODY(PopupGemShop)
 public:
  static constexpr std::string_view GiftsHeaderLocTag = "pu_gemShop_mysterySection",
                                    ClubGiftsHeaderLocTag = "pu_gemShop_friendshipSection";
  void Rebuild() override;

 private:
  std::string PurchaseReason() const override { return "GemShopPurchase"; }
  bool Sells(const SolitaireProduct& product) const override;
  void ShowBundlePopups(const ShopEntry& entry, const Bundle& bundle, const std::string& header) override;

  Handle<Label> giftsHeaderText_, clubGiftsHeaderText_;
};

}  // namespace Quorvel
