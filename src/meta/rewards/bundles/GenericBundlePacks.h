#pragma once

#include "core/types/Bundle.h"
#include "engine/text/Label.h"
#include "engine/ui/UiImage.h"
#include "presentation/goods/GoodAssetProvider.h"

namespace Quorvel {

// The sticker packs that come with something for sale: one kind and its stars, and beside it what a sale
// adds. Hidden without any.
class GenericBundleGiftStickerPack : public Component {
  COMPONENT_BODY(GenericBundleGiftStickerPack)
 public:
  void UpdateItem(const Bundle& bundle, const Bundle* bonusBundle = nullptr);

 private:
  Handle<UiImage> iconImage_, bonusCardIcon_;
  Handle<Label> amountTextField_, stickerStars_, bonusAmountText_;
  Handle<SceneObject> bonusPackObject_;
  std::shared_ptr<const GoodAssetProvider> goodAssetProvider_;
};

// Rolls for the dice board that come with it, those of a sale among them.
class GenericBundleDicePack : public Component {
  COMPONENT_BODY(GenericBundleDicePack)
 public:
  void UpdateItem(const Bundle& bundle, const Bundle* bonusBundle = nullptr);

 private:
  Handle<Label> amountTextField_;
};

}  // namespace Quorvel
