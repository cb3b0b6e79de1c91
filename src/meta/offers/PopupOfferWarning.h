#pragma once

#include "engine/ui/UiImage.h"
#include "presentation/popups/PopupOf.h"

namespace Quorvel {

class OfferAddressable;

struct OfferWarningData : PopupBaseData {
  std::shared_ptr<const OfferAddressable> offerAddressable;
  std::function<void()> closeWarning;  // ends the offer
};

// Asks whoever is about to end an offer by leaving it.
class PopupOfferWarning : public PopupOf<OfferWarningData> {
  COMPONENT_BODY(PopupOfferWarning)
 public:
  void BackToOffer() { OnCloseButtonClicked(); }
  void CloseOffer();

 private:
  void Fill(const OfferWarningData& data) override;

  Handle<UiImage> offerWarningImage_;
};

}  // namespace Quorvel
