#include "meta/shop/PopupGemShopItemsInfo.h"

#include "core/extension/Extensions.h"
#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "framework/config/GameConfiguration.h"
#include "meta/rewards/bundles/BundleContents.h"
#include "player/Bundles.h"
#include "player/Lookups.h"

namespace Quorvel {

COMPONENT(PopupGemShopItemsInfo, PopupBase, FIELDS(headerText_, personalGoldText_, items_))
COMPONENT(PopupGemShopClubItemsInfo, PopupGemShopItemsInfo,
          FIELDS(clubGoldText_, explanationClubText_, clubItemsPanel_))

void PopupGemShopItemsInfo::Fill(const GemShopItemsInfoData& data) {
  headerText_->SetText(data.headerText);
  if (!data.bundle) return;
  personalGoldText_->SetText(Extension::AsGoldCoinString(GetGoldValue(*data.bundle, 1)));
  items_->Show(*data.bundle);
}

void PopupGemShopClubItemsInfo::Fill(const GemShopItemsInfoData& data) {
  PopupGemShopItemsInfo::Fill(data);
  if (!data.bundle) return;
  const auto configured = Lookups::Configuration()->GetBundleById(data.bundle->clubBundleId);
  Bundle all = configured ? *configured : *data.bundle;
  explanationClubText_->SetText(
      Extension::FormatWith(Translate(ExplanationClubItemLocTag), MembersMultiplier));
  clubGoldText_->SetText(Extension::AsGoldCoinString(GetGoldValue(all, 0) * MembersMultiplier));
  for (auto& [good, amount] : all.goods) amount *= MembersMultiplier;
  for (auto& [pack, amount] : all.cardPacks) amount *= MembersMultiplier;
  clubItemsPanel_->Show(all);
}

}  // namespace Quorvel
