#pragma once

#include "engine/text/Label.h"
#include "engine/ui/UiImage.h"
#include "meta/economy/offers/OfferData.h"
#include "ui/widgets/Countdown.h"
#include "ui/widgets/RowList.h"

namespace Quorvel {

class OfferGroup;

// An offer: its picture, how long it is there, and a row for each bundle with what it holds and costs.
// Showing it for the first time starts it.
class PopupBaseOffer : public PopupPurchaseBase {
  COMPONENT_BODY(PopupBaseOffer)
 public:
  bool CanBeOpened(const PopupData& popupData, PopupSkipResponse& skipResponse) override;
  void SetData(const PopupData& popupData) override;
  PopupData NewData() const override { return std::make_shared<OfferData>(); }
  // An offer that ends by this asks before.
  void OnCloseButtonClicked() override;
  void Buy(const std::string& bundleId);

 protected:
  const OfferData& Data() const { return *DataAs<OfferData>(); }
  // The bundles to show, by their ids.
  virtual std::vector<std::string> ShownBundles() const;
  virtual void RebuildView();
  OfferGroup* Group(const std::string& bundleId) const;
  RowList& List() const { return *list_; }
  const std::vector<glm::vec2>& Places() const { return places_; }
  // What follows when the goods have flown.
  virtual Routine AfterPurchase();

 private:
  std::string PurchaseReason() const override { return "OfferPurchase"; }
  void CompleteOrder(PurchaseOrder& order) const override;
  void HandlePurchaseSuccess(const Bundle& bought) override;
  Routine Celebrate(Bundle bought);
  void ShowTexts();
  void ShowPicture();
  void AskWhetherToLeave();

  Handle<Label> headerText_, subHeadline_;
  Handle<UiImage> picture_;
  Handle<Countdown> timeLeft_;
  Handle<RowList> list_;
  std::vector<glm::vec2> places_;  // of the bundles; without any they stand below each other
  bool wasPurchased_ = false;
};

class PopupStandardOffer : public PopupBaseOffer {
  COMPONENT_BODY(PopupStandardOffer)
};
class PopupSingleOffer : public PopupBaseOffer {
  COMPONENT_BODY(PopupSingleOffer)
};
class PopupDoubleOffer : public PopupBaseOffer {
  COMPONENT_BODY(PopupDoubleOffer)
};
class PopupTrippleOffer : public PopupBaseOffer {
  COMPONENT_BODY(PopupTrippleOffer)
};

}  // namespace Quorvel
