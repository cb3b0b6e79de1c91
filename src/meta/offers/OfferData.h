#pragma once

#include "core/types/Placements.h"
#include "engine/template/Template.h"
#include "meta/shop/purchase/PopupPurchaseBase.h"

namespace Quorvel {

class OfferSetting;
class QuorvelOffer;

struct OfferData : PurchaseBasePopupData {
  Placements reason = Placements::None;
  std::shared_ptr<const QuorvelOffer> offer;
  OfferSetting* offerSetting = nullptr;
  TemplateRef customSkinComposition;  // the skin's own row for a bundle
  std::string OfferId() const override;
};

}  // namespace Quorvel
