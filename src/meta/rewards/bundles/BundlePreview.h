#pragma once

#include "core/types/Bundle.h"
#include "engine/template/Template.h"
#include "engine/text/Label.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/UiImage.h"
#include "presentation/goods/GoodAssetProvider.h"

namespace Quorvel {

// "3x" and a picture, in a line of them.
class BundlePreviewItem : public Component {
  COMPONENT_BODY(BundlePreviewItem)
 public:
  static constexpr float FirstItemPadding = -30, AfterGoldPadding = 45, DefaultPadding = 60, ShortWidth = 70,
                         DefaultWidth = 100;
  // `isShort` for pictures that are narrower than others.
  void SetAs(const SpriteRef& sprite, int count, int index, bool hasGoldBefore, bool isShort);

 private:
  Handle<Label> counterText_;
  Handle<UiImage> itemImage_;
  Handle<RowLayout> layoutGroup_;
};

// What a bundle gives, in one line that shrinks where there is too little room.
class BundlePreview : public Component {
  COMPONENT_BODY(BundlePreview)
 public:
  // Of a chest only the outside.
  void SetFor(const Bundle& bundle, std::optional<ChestType> chestType = {});

 private:
  void ShowItems(const Bundle& bundle);
  void FitWidth();

  Handle<Label> goldText_;
  Handle<SceneObject> goldGO_, chestRewardPanel_;
  Handle<UiImage> chestReward_;
  Handle<UiRect> itemsParent_;
  TemplateRef item_;
  std::shared_ptr<const GoodAssetProvider> goodAssetProvider_;
  int maxWidth_ = 0;  // 0 for any
  std::vector<Handle<BundlePreviewItem>> items_;
};

}  // namespace Quorvel
