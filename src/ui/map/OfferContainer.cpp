#include "ui/map/OfferContainer.h"

#include "framework/DataFramework.h"
#include "meta/offers/OfferAddressable.h"
#include "meta/offers/OffersManager.h"
#include "meta/shop/purchase/IAPHandler.h"
#include "meta/triggers/TriggerManager.h"

namespace Quorvel {

COMPONENT(OfferContainer, SkinnedContainer)

namespace {

OffersManager& Offers() { return DataFramework::Instance()->TriggerManager().Offers(); }

}  // namespace

bool OfferContainer::ShouldRunWhileDisabled() const { return !Offers().GetActiveOrAvailable().empty(); }
bool OfferContainer::CanShowItem() const { return DataFramework::Instance()->IAPHandler().IsInitialized(); }

OfferContainer::ShowEvent OfferContainer::ShowEventPopup() {
  return [](const Item& item, Placements placement, std::function<void()> afterAction) {
    Offers().ShowOffer(item, placement, std::move(afterAction));
  };
}

std::vector<OfferContainer::Item> OfferContainer::ActiveItems() const { return Offers().GetActive(); }

bool OfferContainer::IsWorthShowing(std::size_t item) const {
  const auto [offer, setting] = ActiveItems()[item];
  return offer->HasValidBundles(setting->GoldFactor.Value());
}

std::shared_ptr<const BaseAddressable> OfferContainer::GetAddressable(const QuorvelOffer& offer) const {
  return OfferAddressable::Get(offer);
}
std::string OfferContainer::IconAddress(const BaseAddressable& addressable) const {
  return dynamic_cast<const OfferAddressable&>(addressable).KeyOf(OfferPicture::OfferMenuIcon);
}

}  // namespace Quorvel
