#pragma once

#include "meta/economy/bundles/BundleArrangement.h"
#include "meta/economy/bundles/GenericBundleItem.h"

namespace Quorvel {

// What a bundle holds: its gold or what it is about large, and an item for each good, sticker pack and spin
// that the player can get.
class BundleGroup : public Component {
  COMPONENT_BODY(BundleGroup)
 public:
  void SetContent(const Bundle& bundle, double goldFactor, BundleFocus focus = BundleFocus::None);
  // All fly into the top bar, which comes to `safeAreaParent` meanwhile.
  CommandDelegate ShowAnimations(UiRect& safeAreaParent);
  const std::vector<Handle<GenericBundleItem>>& Items() const { return generatedBundleItems_; }

 protected:
  void OnFrame() override;

 private:
  GenericBundleItem& CreateItem(const ArrangedItem& content);

  Handle<SceneObject> itemsAnchor_;
  std::vector<GenericBundleLayout> layouts_;  // the first that fits is taken
  TemplateRef goldItem_, goodItem_;
  std::shared_ptr<const GoodAssetProvider> iconProvider_;
  std::vector<Handle<GenericBundleItem>> generatedBundleItems_;
};

}  // namespace Quorvel
