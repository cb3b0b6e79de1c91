#pragma once

#include "debug/BaseInfoItem.h"
#include "debug/DebugMenuTab.h"
#include "engine/template/Template.h"

namespace Quorvel {

class DebugOfferInfo;
class GameConfigurationWrapper;
class OfferSetting;
class QuorvelOffer;

// Every offer that is configured, to show and to forget.
class DebugOffersTab : public DebugMenuTab {
  COMPONENT_BODY(DebugOffersTab)
 public:
  inline static bool DoNotFilterOffers = false;  // for whoever wants to ask

  void Refresh() override;
  void Deactivate(const QuorvelOffer& offer);  // as if the player had never had it
  void DeactivateAll();
  void OnDoNotFilterOffersChanged(bool value) { DoNotFilterOffers = value; }
  void MakeRows();  // anew, when other offers are configured
  void Close();

 private:
  TemplateRef debugOfferInfoTemplate_;
  Handle<SceneObject> offerInfoParent_;
  std::map<std::string, Handle<DebugOfferInfo>> generatedOffers_;  // by key
  std::shared_ptr<GameConfigurationWrapper> configuration_;        // that the rows show
};

class DebugOfferInfo : public BaseInfoItem {
  COMPONENT_BODY(DebugOfferInfo)
 public:
  void Init(std::shared_ptr<const QuorvelOffer> offer, DebugOffersTab& tab);
  void Refresh();
  void Activate() override;  // for as long as it is configured to run, else for five minutes
  void Deactivate() override;

 private:
  std::string ExtraInfo(const OfferSetting& setting) const;

  Handle<DebugOffersTab> debugOffersTab_;
  std::shared_ptr<const QuorvelOffer> solitaireOffer_;
  bool isInactiveVariant_ = false;  // the player has had another one
};

}  // namespace Quorvel
