#pragma once

#include "core/types/Placements.h"
#include "meta/economy/purchase/PopupPurchaseBase.h"

namespace Quorvel {

class OfferSetting;
class QuorvelOffer;

struct OfferData : PurchaseBasePopupData {
  Placements reason = Placements::None;
  std::shared_ptr<const QuorvelOffer> offer;
  OfferSetting* offerSetting = nullptr;
  std::function<void()> onBought;
  std::string OfferId() const override;
};

}  // namespace Quorvel
