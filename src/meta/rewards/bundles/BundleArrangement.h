#pragma once

#include "core/types/OfferType.h"
#include "player/Bundles.h"
#include "presentation/goods/GoodItem.h"

namespace Quorvel {

enum class GenericBundleLayoutType { OnlyGold, GoldAndGoods, OnlyGoods };

// Whose bundles a layout is for. Those of offers may set the gold among the goods.
enum class OfferLayout { None, SingleOfferLayout, DoubleOfferLayout, TrippleOfferLayout, SnakeOfferLayout };

// Where the things of an offer stand: beside each other, or around the gold, whose place is the first.
class OfferItemsPositionProvider : public PositionProvider {
  COMPONENT_BODY(OfferItemsPositionProvider)
 public:
  using PositionProvider::GetPositions;
  const Positions* GetPositions(int giftCount, bool withGold) const;  // none when no layout has that many

 private:
  std::vector<Positions> giftPositionsByGiftAmountWithGold_;
};

// Where the items of a bundle stand, from the middle of their group. What a bundle is about takes the place
// of the gold.
struct GenericBundleLayout {
  GenericBundleLayoutType layoutType = GenericBundleLayoutType::OnlyGold;
  OfferLayout offer = OfferLayout::None;
  glm::vec2 goldPosition{0};
  float goldScale = 1;
  std::optional<glm::vec2> mediumPosition;  // of the second item that stands out; only for bundles with one
  float mediumScale = 1;
  int mostGoods = 0;  // fits no more than so many, the medium one among them; 0 is any number
  std::shared_ptr<const PositionProvider> goods;            // has a place for every number of them
  std::shared_ptr<const OfferItemsPositionProvider> items;  // instead, also for the gold beside them
  glm::vec2 goodsPosition{0};                               // of their middle
  float goodsScale = 1;

  // The goods with the medium one among them.
  bool IsValid(int gold, int totalGoods, bool mediumLayout) const;
  // Of so many goods; one more, the first, when it is that of the gold.
  PositionProvider::Positions PlacesFor(int goodsCount) const;
};

// What is shown of a bundle.
struct BundleView {
  const Bundle& bundle;
  int gold = 0;
  SpecialOfferType specialOfferType = SpecialOfferType::None;
  bool activeBonus = false;   // a horizontal offer stands level then; else its items rise
  bool isMiddleCard = false;  // of a horizontal offer, whose many items may rise in pairs
  int extraGoods = 0;         // beside what it holds
};

struct ArrangedItem {
  GoodKind item;  // none for an extra one
  int amount = 0;
  std::optional<int> extraGood;
  glm::vec2 position{0};
  float scale = 1;
  bool hasRay = false, hasPlus = false;
};

// By the first layout that fits, in the order in which the items set out. Without one there are no items,
// and that is reported.
std::vector<ArrangedItem> ArrangeBundle(const BundleView& view,
                                        const std::vector<GenericBundleLayout>& layouts);

// Of a bundle's sticker packs a screen shows one kind: the first of which there are most. None without any,
// or while the player can't get them.
std::optional<std::pair<GoodAssetProvider::Pack, int>> ShownCardPack(const Bundle& bundle);

}  // namespace Quorvel
