#pragma once

#include "meta/economy/bundles/GenericBundleItem.h"
#include "presentation/goods/GoodItem.h"

namespace Quorvel {

enum class GenericBundleLayoutType { OnlyGold, GoldAndGoods, OnlyGoods };

// Where the items of a bundle stand, from the middle of their group.
struct GenericBundleLayout {
  GenericBundleLayoutType layoutType = GenericBundleLayoutType::OnlyGold;
  glm::vec2 goldPosition{0};
  float goldScale = 1;
  std::shared_ptr<const PositionProvider> goods;  // has a place for every number of them
  glm::vec2 goodsPosition{0};                     // of their middle
  float goodsScale = 1;

  bool IsValid(int gold, int totalGoods) const;
};

// What a bundle holds: its gold large, and an item for each good, sticker pack and spin that the player can
// get.
class BundleGroup : public Component {
  COMPONENT_BODY(BundleGroup)
 public:
  void SetContent(const Bundle& bundle, double goldFactor);
  // All fly into the top bar, which comes to `safeAreaParent` meanwhile.
  CommandDelegate ShowAnimations(UiRect& safeAreaParent);
  const std::vector<Handle<GenericBundleItem>>& Items() const { return generatedBundleItems_; }

 protected:
  void OnFrame() override;

 private:
  GenericBundleItem& CreateItem(const TemplateRef& blueprint, const glm::vec2& place, float scale);

  Handle<SceneObject> itemsAnchor_;
  std::vector<GenericBundleLayout> layouts_;  // the first that fits is taken
  TemplateRef goldItem_, goodItem_;
  std::shared_ptr<const GoodAssetProvider> iconProvider_;
  std::vector<Handle<GenericBundleItem>> generatedBundleItems_;
};

}  // namespace Quorvel
