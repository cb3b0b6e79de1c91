#include "meta/economy/shop/PopupGemShopItemsInfo.h"

#include "core/extension/Extensions.h"
#include "meta/economy/bundles/BundleContents.h"
#include "player/Bundles.h"

namespace Quorvel {

COMPONENT(PopupGemShopItemsInfo, PopupBase, FIELDS(headerText_, personalGoldText_, items_))

void PopupGemShopItemsInfo::Fill(const GemShopItemsInfoData& data) {
  headerText_->SetText(data.headerText);
  if (!data.bundle) return;
  personalGoldText_->SetText(Extension::AsGoldCoinString(GetGoldValue(*data.bundle, 1)));
  items_->Show(*data.bundle);
}

}  // namespace Quorvel
