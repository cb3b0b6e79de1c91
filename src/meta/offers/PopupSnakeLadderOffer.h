#pragma once

#include "meta/offers/PopupBaseOffer.h"
#include "meta/offers/SnakeLadderOfferGroup.h"

namespace Quorvel {

// A path that winds over a few places, from step to step. A bought one is ticked off and goes, and the others
// move on.
class PopupSnakeLadderOffer : public PopupBaseOffer {
  COMPONENT_BODY(PopupSnakeLadderOffer)
 public:
  static constexpr double MoveDelay = 0.15;

 private:
  std::vector<std::string> ShownBundles() const override;
  void RebuildView() override;
  void ShowSkin(const OfferAddressable& skin) override;
  Routine AfterPurchase() override;
  SnakeLadderOfferGroup& Step(std::size_t index) const { return *List()[index].Get<SnakeLadderOfferGroup>(); }

  std::vector<Handle<UiImage>> arrows_;
};

}  // namespace Quorvel
