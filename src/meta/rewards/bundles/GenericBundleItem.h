#pragma once

#include "commands/Commands.h"
#include "core/types/Bundle.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/text/Label.h"
#include "engine/ui/UiImage.h"
#include "presentation/goods/GoodAssetProvider.h"

namespace Quorvel {

class ShortRewardTransition;

// One thing of a bundle, with its amount.
class GenericBundleItem : public Component {
  COMPONENT_BODY(GenericBundleItem)
 public:
  void UpdateItem(const SpriteRef& icon, const std::string& amountText, int amount);
  void ShowEmphasis(bool hasRay, bool hasPlus);
  // A tap on it tells what the sticker packs of that bundle hold; with none it takes no taps.
  void ExplainPacksOf(const Bundle& bundle);
  void ShowPackInfo();
  // For skins of offers: what lies behind the picture, with a ray and without.
  const Handle<UiImage>& Ray() const { return ray_; }
  const Handle<UiImage>& Background() const { return background_; }
  const Handle<UiImage>& Frame() const { return frame_; }
  const Handle<Label>& AmountText() const { return amountTextField_; }
  // Above which object it flies; else above its own group, which a list may cut off.
  void FlyOver(SceneObject& screen) { screen_ = &screen; }
  // Into the top bar; the first one, with index 0, goes at once.
  virtual CommandDelegate Collect(int index);
  // There again after it has flown, as something new to take.
  virtual CommandDelegate Reset(int index);
  void PutBack();  // at once, as a memory of what was taken
  int Amount() const { return amount_; }
  static CommandDelegate FlyWithAmount(ShortRewardTransition& reward);  // into the top bar

 protected:
  Handle<ShortRewardTransition> CreateReward();  // in the picture's place
  virtual CommandDelegate MoveToTopBar(ShortRewardTransition& reward) { return FlyWithAmount(reward); }

  Handle<UiImage> iconImage_;
  Handle<Label> amountTextField_;
  Handle<UiImage> ray_, background_, frame_;
  Handle<SceneObject> plus_, screen_, packInfo_;
  Handle<ParticleSystem> refillBurstParticles_;
  std::shared_ptr<const GoodAssetProvider> goodAssetProvider_;
  Bundle explained_;
  int amount_ = 0;
};

// Gold, and beside it the sticker packs that came with it.
class GenericBundleGoldItem : public GenericBundleItem {
  COMPONENT_BODY(GenericBundleGoldItem)
 public:
  void UpdateCardPacks(const Bundle& bundle);
  CommandDelegate Collect(int index) override;
  CommandDelegate Reset(int index) override;
  GenericBundleItem* GiftStickerPack() const;  // none while it is hidden

 private:
  Handle<GenericBundleItem> giftStickerPack_;
};

}  // namespace Quorvel
