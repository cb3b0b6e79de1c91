#pragma once

#include "meta/rewards/bundles/BundleArrangement.h"

namespace Quorvel {

// The buttons, signs and arrangements that all offers share, so that a new look changes one file:
// assets/data/OfferBundleLayoutProvider.json. Font materials are styles of assets/styles/text.json.
class OfferBundleLayoutProvider : public DataAsset {
  COMPONENT_BODY(OfferBundleLayoutProvider)
 public:
  const std::vector<GenericBundleLayout>& BasicLayouts() const { return basicLayouts_; }

  const SpriteRef& ButtonGreen() const { return buttonGreen_; }
  const SpriteRef& ButtonGrey() const { return buttonGrey_; }
  const SpriteRef& ButtonYellow() const { return buttonYellow_; }
  const std::string& GreenButtonFontMaterial() const { return greenButtonFontMaterial_; }
  const std::string& YellowButtonFontMaterial() const { return yellowButtonFontMaterial_; }
  // Of offers whose buttons are green whatever they cost.
  const std::string& GreenButtonNewFontMaterial() const { return buyButtonFontMaterial_; }
  const SpriteRef& BuyButtonGreenUnlock() const { return buttonGreenUnlock_; }
  const SpriteRef& BuyButtonGreenlock() const { return buttonGreenLock_; }

  const SpriteRef& GoodsSeparator() const { return goodsSeparator_; }
  const SpriteRef& StrikeOutLine() const { return strikeOutLine_; }  // through the old price
  const SpriteRef& BenefitBadgeRound() const { return benefitBadgeRound_; }
  const SpriteRef& BenefitBadgeWide() const { return benefitBadgeWide_; }

 private:
  std::vector<GenericBundleLayout> basicLayouts_;
  SpriteRef buttonGreen_, buttonGrey_, buttonYellow_;
  std::string greenButtonFontMaterial_, yellowButtonFontMaterial_;
  SpriteRef goodsSeparator_, strikeOutLine_, benefitBadgeRound_, benefitBadgeWide_;
  std::string buyButtonFontMaterial_;
  SpriteRef buttonGreenUnlock_, buttonGreenLock_;
};

}  // namespace Quorvel
