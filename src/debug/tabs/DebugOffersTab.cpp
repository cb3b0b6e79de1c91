#include "debug/tabs/DebugOffersTab.h"

#include "debug/segments/SegmentReport.h"
#include "framework/DataFramework.h"
#include "meta/offers/OffersManager.h"
#include "meta/triggers/TriggerManager.h"
#include "player/Lookups.h"
#include "player/UserSettings.h"

namespace Quorvel {

COMPONENT(DebugOffersTab, DebugMenuTab, FIELDS(infoTemplate_, infoParent_),
          METHODS(DeactivateAll, OnDoNotFilterOffersChanged))
COMPONENT(DebugOfferInfo, BaseInfoItem)

OffersManager& DebugOffers::Manager() { return DataFramework::Instance()->TriggerManager().Offers(); }
OffersSetting& DebugOffers::Saved() { return *Lookups::Settings().Offers; }

const DebugOffersTab::Items& DebugOffersTab::Configured() const {
  return DebugOffers::Manager().ItemsSource();
}

void DebugOffersTab::DeactivateAll() {
  DebugOffers::Saved().Reset();
  Refresh();
}

std::string DebugOfferInfo::ExtraInfo(const OfferSetting& setting) const {
  const QuorvelOffer& offer = *item_;
  std::string info = "Config:\n";
  if (isInactiveVariant_) info += "- Has other variant activated\n";
  info += fmt::format("- id: {}\n- variant id: {}\n- name: {}\n- type: {}\n", offer.numericId,
                      offer.variantId, offer.id, offer.type ? NameOf(*offer.type) : "");
  info += fmt::format("- bundleIds: {}\n- offerGroups: {}\n", ToJson(offer.bundleIds).Write(),
                      ToJson(offer.offerGroups).Write());
  info += fmt::format("Settings:\n- isActive: {}\n- isAssigned: {}\n- isAvailable: {}\n- goldFactor: {}\n",
                      FlagText(setting.IsActive(offer)), FlagText(setting.IsAssigned()),
                      FlagText(setting.IsAvailable()), setting.GoldFactor.Value());
  return info + RunReport(offer, setting) + PlayerReport(offer.segmentationId) +
         FillSegmentations(offer.segmentationId);
}

void DebugOfferInfo::ShowPopup(OfferSetting& setting) const {
  DebugOffers::Manager().ShowOffer({item_, &setting}, Placements::DebugMenu);
}

}  // namespace Quorvel
