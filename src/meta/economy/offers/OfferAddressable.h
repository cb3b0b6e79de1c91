#pragma once

#include "meta/economy/offers/QuorvelOffer.h"
#include "presentation/assets/BaseAddressable.h"

namespace Quorvel {

// The pictures of an offer: the kind of offer names the folder, its skin the rest.
class OfferAddressable : public BaseAddressable {
 public:
  OfferAddressable(OfferType type, const std::string& skin);
  static std::shared_ptr<OfferAddressable> Get(const QuorvelOffer& offer);  // none for one without a skin

  std::string OfferMenuIconSpriteAddress() const { return AddAddress("OfferMenuIcon.png"); }
  std::string OfferPopupSpriteAddress() const { return AddAddress("OfferPopup.png"); }
  std::vector<std::string> AssetAddresses() const override {
    return {OfferMenuIconSpriteAddress(), OfferPopupSpriteAddress()};
  }
};

}  // namespace Quorvel
