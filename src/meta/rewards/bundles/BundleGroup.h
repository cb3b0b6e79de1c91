#pragma once

#include "meta/rewards/bundles/BundleArrangement.h"
#include "meta/rewards/bundles/GenericBundleItem.h"

namespace Quorvel {

// An item beside those of the bundle, as the key on a ladder's step.
struct ExtraGood {
  TemplateRef itemTemplate;  // none for that of goods
  SpriteRef iconSprite;
  int amount = 1;
  std::function<void(GenericBundleItem&)> onCreated;
};

// How an offer wants its bundle shown.
struct BundleStyle {
  SpecialOfferType specialOfferType = SpecialOfferType::None;
  bool activeBonus = false, isMiddleCard = false;             // see BundleView
  const std::vector<GenericBundleLayout>* layouts = nullptr;  // for a group without any of its own
  SpriteRef goodsSeparator;
  std::vector<ExtraGood> extraGoods;
};

// What a bundle holds: its gold or what it is about large, and an item for each good, sticker pack and spin
// that the player can get.
class BundleGroup : public Component {
  COMPONENT_BODY(BundleGroup)
 public:
  void SetContent(const Bundle& bundle, double goldFactor, BundleStyle style = {});
  // All fly into the top bar, which comes to `safeAreaParent` meanwhile. `resetItems` brings them back after
  // that: there is more of them.
  CommandDelegate ShowAnimations(UiRect& safeAreaParent, bool resetItems = false);
  void PutBack();  // what has flown, at once
  const std::vector<Handle<GenericBundleItem>>& Items() const { return generatedBundleItems_; }

 private:
  std::vector<Handle<GenericBundleItem>> AllItems() const;  // with the sticker packs beside gold
  GenericBundleItem& CreateItem(const ArrangedItem& content, const std::vector<ExtraGood>& extraGoods);

  Handle<SceneObject> itemsAnchor_;
  Handle<UiImage> goodsSeparatorImage_;  // between gold and goods, for layouts that want one: none does today
  std::vector<GenericBundleLayout> layouts_;  // the first that fits is taken
  bool explainsPacks_ = false;                // at a tap on one, until they fly
  TemplateRef goldItem_, goodItem_;
  std::shared_ptr<const GoodAssetProvider> iconProvider_;
  std::vector<Handle<GenericBundleItem>> generatedBundleItems_;
};

}  // namespace Quorvel
