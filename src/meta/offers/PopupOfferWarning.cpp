#include "meta/offers/PopupOfferWarning.h"

#include "meta/offers/OfferAddressable.h"

namespace Quorvel {

COMPONENT(PopupOfferWarning, PopupBase, FIELDS(offerWarningImage_), METHODS(BackToOffer, CloseOffer))

void PopupOfferWarning::Fill(const OfferWarningData& data) {
  offerWarningImage_->SetSprite(nullptr);
  offerWarningImage_->SetEnabled(false);
  if (!data.offerAddressable) return;
  data.offerAddressable->LoadOnImage(OfferPicture::OfferWarning, offerWarningImage_, *this);
}

void PopupOfferWarning::CloseOffer() {
  if (!MayClose()) return;
  const auto closeWarning = DataAs<OfferWarningData>()->closeWarning;
  OnCloseButtonClicked();
  if (closeWarning) closeWarning();
}

}  // namespace Quorvel
