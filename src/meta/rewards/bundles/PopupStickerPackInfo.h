#pragma once

#include "core/types/Bundle.h"
#include "engine/text/Label.h"
#include "engine/ui/UiImage.h"
#include "presentation/goods/GoodAssetProvider.h"
#include "presentation/popups/PopupOf.h"
#include "ui/widgets/RowList.h"

namespace Quorvel {

struct StickerPackInfoData : PopupBaseData {
  OrderedMap<CollectablesModel::CardPack::Kind, int> packs;
};

// One kind of sticker pack: how many there are, and what is in each.
class StickerPreview : public Component {
  COMPONENT_BODY(StickerPreview)
 public:
  static constexpr const char *LongPackAmountLocTag = "genericOffers_LongPackAmount",
                              *PackExplanationLocTag = "genericOffers_PackExplanation";
  // All but the first kind begin with a plus.
  void UpdateData(int packAmount, const CollectablesModel::CardPack& cardPack, bool isBonusPack);

 private:
  Handle<Label> titleText_, explanationText_;
  Handle<UiImage> stickerPackImage_;
  std::shared_ptr<const GoodAssetProvider> goodAssetProvider_;
};

// Explains the sticker packs of what somebody is about to buy.
class PopupStickerPackInfo : public PopupOf<StickerPackInfoData> {
  COMPONENT_BODY(PopupStickerPackInfo)
 private:
  void Fill(const StickerPackInfoData& data) override;
  Handle<RowList> list_;
};

// Nothing for a bundle without any, or while the player gets none.
void ShowStickerPackInfo(const Bundle& bundle);

}  // namespace Quorvel
