#pragma once

#include "meta/offers/OfferSetting.h"
#include "ui/map/SkinnedContainer.h"

namespace Quorvel {

// The button of a running offer, on the map or beside a level.
class OfferContainer : public BaseSkinnedMultiContainer<QuorvelOffer, OfferSetting> {
  COMPONENT_BODY(OfferContainer)
 public:
  bool ShouldRunWhileDisabled() const override;

 protected:
  bool CanShowItem() const override;
  ShowEvent ShowEventPopup() override;
  std::vector<Item> ActiveItems() const override;
  bool IsWorthShowing(std::size_t item) const override;
  std::shared_ptr<const BaseAddressable> GetAddressable(const QuorvelOffer& offer) const override;
  std::string IconAddress(const BaseAddressable& addressable) const override;
};

}  // namespace Quorvel
