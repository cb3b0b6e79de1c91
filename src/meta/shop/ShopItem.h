#pragma once

#include "meta/rewards/bundles/GenericBundlePacks.h"
#include "meta/shop/BaseShopItem.h"

namespace Quorvel {

// A pack of gold, and what comes with it.
class ShopItem : public BaseShopItem {
  COMPONENT_BODY(ShopItem)
 public:
  static constexpr float TallHeight = 300, ShortHeight = 255;

  void UpdateShopItem() override;
  void ShowPackInfo();

 private:
  bool CheckAndAllowOnBuying() override;
  void ShowGold();
  void ShowPacks();

  std::vector<SpriteRef> iapProductSprites_;
  Handle<Label> goldAmountText_, strikeAmountText_, offerPercentText_, flagText_;
  Handle<SceneObject> offer_, flagGO_, packsHolder_;
  Handle<GenericBundleGiftStickerPack> pack_;
  Handle<GenericBundleDicePack> dicePack_;
};

}  // namespace Quorvel
