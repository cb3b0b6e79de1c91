/*
 * Shows in brief either a chest or a bundle's gold and goods. SetFor removes the old items, fills
 * in one of the two and then has FitWidth shrink the row if it is too wide. FitWidth has to come
 * last, because it measures the items that ShowItems has created.
 */
#include "meta/rewards/bundles/BundlePreview.h"

#include "commands/extension/SceneObjectExtension.h"
#include "core/extension/Extensions.h"
#include "engine/ui/LayoutSystem.h"
#include "player/Bundles.h"

namespace Quorvel {

COMPONENT(BundlePreviewItem, Component, FIELDS(counterText_, itemImage_, layoutGroup_))
COMPONENT(BundlePreview, Component,
          FIELDS(goldText_, goldGO_, chestRewardPanel_, chestReward_, itemsParent_, item_, goodAssetProvider_,
                 maxWidth_))

void BundlePreviewItem::SetAs(const SpriteRef& sprite, int count, int index, bool hasGoldBefore,
                              bool isShort) {
  counterText_->SetText(Extension::AsGoldString(count) + "x");
  itemImage_->SetSprite(sprite);
  const float width = isShort ? ShortWidth : DefaultWidth;
  itemImage_->Object().Get<LayoutElement>()->SetPreferred({width, DefaultWidth});
  // Index 0 wins over the gold check; it means that nothing stands before the item, not even gold.
  const float padding = index == 0 ? FirstItemPadding : hasGoldBefore ? AfterGoldPadding : DefaultPadding;
  layoutGroup_->SetPadding({padding, 0, 0, 0});
}

void BundlePreview::SetFor(const Bundle& bundle, std::optional<ChestType> chestType) {
  Extension::DestroyAll(items_);
  // Switched off first, since the chest branch doesn't touch it.
  goldGO_->SetActive(false);
  chestRewardPanel_->SetActive(chestType.has_value());
  if (chestType) {
    chestReward_->SetSprite(goodAssetProvider_->GetewardChestSprite(*chestType));
  } else {
    ShowItems(UpdatedGoldCopy(bundle, 0));
  }
  FitWidth();
}

void BundlePreview::ShowItems(const Bundle& bundle) {
  const int gold = AmountOf(bundle, GoodTypes::Gold);
  const bool hasGold = gold > 0;
  goldGO_->SetActive(hasGold);
  if (hasGold) goldText_->SetText(Extension::AsGoldString(gold));
  for (const auto& [kind, count] : ShownGoods(bundle)) {
    if (kind == GoodKind(GoodTypes::Gold)) continue;
    const bool isShort = kind == GoodKind(GoodTypes::Undo) || kind == GoodKind(GoodTypes::Diamond);
    auto* item = item_->Instantiate(&itemsParent_->Object()).Get<BundlePreviewItem>();
    // Gold counts as index 0: with it the first good has index 1, without it 0.
    const int index = static_cast<int>(items_.size()) + (hasGold ? 1 : 0);
    item->SetAs(goodAssetProvider_->GetSeparatedGoodSprites(kind).first, count, index,
                hasGold && items_.empty(), isShort);
    items_.emplace_back(item);
  }
}

void BundlePreview::FitWidth() {
  // The layout has to settle before the width is read, or the new items might not be counted in
  // it.
  GetEngine().System<LayoutSystem>().Settle();
  const float width = itemsParent_->Size().x, largest = static_cast<float>(maxWidth_);
  // With a largest width of 400, a row of 500 is scaled to 0.8. A maxWidth_ of 0 or less sets no
  // limit, and the 1 undoes an earlier shrink.
  itemsParent_->Object().SetLocalScale(glm::vec3(largest > 0 && width > largest ? largest / width : 1));
}

}  // namespace Quorvel
