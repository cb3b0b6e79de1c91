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
 protected:
  void Fill(const GemShopItemsInfoData& data) override;

 private:
  Handle<Label> headerText_, personalGoldText_;
  Handle<BundleContents> items_;
};

// The same for a gift box that the whole club opens: what the buyer gets, and the others together.
class PopupGemShopClubItemsInfo : public PopupGemShopItemsInfo {
  COMPONENT_BODY(PopupGemShopClubItemsInfo)
 public:
  static constexpr const char* ExplanationClubItemLocTag = "pu_gemShop_giftBoxClubInfo3";
  static constexpr int MembersMultiplier = 29;

 protected:
  void Fill(const GemShopItemsInfoData& data) override;

 private:
  Handle<Label> clubGoldText_, explanationClubText_;
  Handle<BundleContents> clubItemsPanel_;
};

}  // namespace Quorvel
