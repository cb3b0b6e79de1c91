#pragma once

#include "meta/rewards/bundles/GenericBundlePacks.h"
#include "meta/shop/CustomShopItem.h"
#include "meta/shop/PopupBaseShop.h"
#include "ui/widgets/YieldButton.h"

namespace Quorvel {

class BattlePassAddressable;

// The gold shop: packs of gold, some for free after an ad, the golden battle pass, and the way to the gift
// boxes.
class PopupShop : public PopupBaseShop {
  COMPONENT_BODY(PopupShop)
 public:
  void PrewarmAssets(const PopupData& popupData, std::function<void()> onComplete) override;
  void ReleaseAssets() override;
  void SetData(const PopupData& popupData) override;
  void Rebuild() override;
  void OnGemShopButtonClicked();
  void ShowFreePackInfo();  // what the sticker packs beside the free gold hold
  void OnFadedOut() override;

 protected:
  void OnWake() override;

 private:
  void HandlePurchaseSuccess(const Bundle& bought) override;
  void ShowFreeGold();
  static bool HasFreeGold();
  static bool UnlocksGemShop();

  Handle<SceneObject> gemShopItem_, adGoldItem_;
  Handle<SceneObject> stickersEventGO_;  // while the player collects them
  Handle<GenericBundleGiftStickerPack> adPacks_;
  Bundle freeGold_;  // as it is shown
  Handle<CustomShopItem> battlePassShopItem_;
  std::shared_ptr<BattlePassAddressable> battlePassAddressable_;  // while a pass runs
  Handle<YieldButton> adGoldButton_;
  Handle<Label> adGoldText_;
  Subscription adLoaded_;
};

}  // namespace Quorvel
