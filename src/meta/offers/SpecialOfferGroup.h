#pragma once

#include "meta/offers/OfferGroup.h"

namespace Quorvel {

// A bundle of a single, double or triple offer, in the look of its skin. Its badge may have words of its own,
// and its price may stand above the button.
class SpecialOfferGroup : public OfferGroup {
  COMPONENT_BODY(SpecialOfferGroup)
 protected:
  void UpdateBuyButton(const OfferData& data, const SolitaireProduct* product) override;
  void SetBonusTags(const OfferData& data, const std::optional<BenefitLabel>& label) override;
  void UpdateStockView(const OfferData& data) override;
  void OnWake() override;
  void UpdateAddressableAssets(const OfferAddressable& skin) override;

 private:
  Handle<Label> priceOverButtonText_;
  Handle<UiRect> prices_;  // with the old one beside it
  Handle<UiImage> stockImage_;
  Handle<UiImage> counter_;  // a gauge of what is left
  float roomForStock_ = 0;   // below the button: without stock to tell, goods and button share it
  float roomForPrices_ = 0;  // above the button, where the badge hangs unless they are there
  glm::vec2 buttonPlace_{}, goodsPlace_{}, badgePlace_{}, pricesPlace_{};
};

}  // namespace Quorvel
