#pragma once

#include "player/Bundles.h"
#include "presentation/goods/GoodItem.h"

namespace Quorvel {

enum class GenericBundleLayoutType { OnlyGold, GoldAndGoods, OnlyGoods };

// Where the items of a bundle stand, from the middle of their group. What a bundle is about takes the place
// of the gold.
struct GenericBundleLayout {
  GenericBundleLayoutType layoutType = GenericBundleLayoutType::OnlyGold;
  glm::vec2 goldPosition{0};
  float goldScale = 1;
  std::optional<glm::vec2> mediumPosition;  // of the second item that stands out; only for bundles with one
  float mediumScale = 1;
  std::shared_ptr<const PositionProvider> goods;  // has a place for every number of them
  glm::vec2 goodsPosition{0};                     // of their middle
  float goodsScale = 1;

  // The goods with the medium one among them.
  bool IsValid(int gold, int totalGoods, bool mediumLayout) const;
};

// What stands out of a bundle.
enum class BundleFocus {
  None,          // its gold
  Large,         // its main item
  LargeShines,   // that one before rays, and the second one beside it
  MediumShines,  // the second one before rays, with a plus
  Rising         // its main item leads a row in which each stands higher than the one before
};

struct ArrangedItem {
  FocusedItem::Kind item;
  int amount = 0;
  glm::vec2 position{0};
  float scale = 1;
  bool hasRay = false, hasPlus = false;
};

// By the first layout that fits. Without one there are no items, and that is reported.
std::vector<ArrangedItem> ArrangeBundle(const Bundle& bundle, int gold, BundleFocus focus,
                                        const std::vector<GenericBundleLayout>& layouts);

// Of a bundle's sticker packs a screen shows one kind: the first of which there are most. None without any,
// or while the player can't get them.
std::optional<std::pair<GoodAssetProvider::Pack, int>> ShownCardPack(const Bundle& bundle);

}  // namespace Quorvel
