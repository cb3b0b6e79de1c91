#pragma once

#include "core/types/Bundle.h"
#include "engine/text/Label.h"
#include "presentation/popups/PopupOf.h"

namespace Quorvel {

class BundleContents;

struct GemShopItemsInfoData : PopupBaseData {
  std::shared_ptr<const Bundle> bundle;
  std::string headerText;
};

// What a gift box holds.
class PopupGemShopItemsInfo : public PopupOf<GemShopItemsInfoData> {
  COMPONENT_BODY(PopupGemShopItemsInfo)
  void Fill(const GemShopItemsInfoData& data) override;

  Handle<Label> headerText_, personalGoldText_;
  Handle<BundleContents> items_;
};

}  // namespace Quorvel
