#pragma once

#include "debug/tabs/DebugItemsTab.h"
#include "debug/tabs/DebugTriggerInfo.h"

namespace Quorvel {

class OfferSetting;
class OffersManager;
class OffersSetting;
class QuorvelOffer;

struct DebugOffers {
  using Item = QuorvelOffer;
  using State = OfferSetting;
  static constexpr const char* Name = "Offer";
  static OffersManager& Manager();
  static OffersSetting& Saved();
};

class DebugOfferInfo : public DebugTriggerInfo<DebugOffers> {
  COMPONENT_BODY(DebugOfferInfo)
 protected:
  std::string ExtraInfo(const OfferSetting& setting) const override;
  void ShowPopup(OfferSetting& setting) const override;
};

// Every offer that is configured, to show and to forget.
class DebugOffersTab : public DebugItemsTab<DebugOfferInfo, QuorvelOffer> {
  COMPONENT_BODY(DebugOffersTab)
 public:
  inline static bool DoNotFilterOffers = false;  // for whoever wants to ask

  void DeactivateAll();
  void OnDoNotFilterOffersChanged(bool value) { DoNotFilterOffers = value; }

 protected:
  const Items& Configured() const override;
};

}  // namespace Quorvel
