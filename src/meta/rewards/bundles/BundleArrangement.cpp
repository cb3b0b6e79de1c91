/*
 * Works out which items of a bundle are shown and where they stand. ArrangeBundle tries the
 * layouts in order; for each, the items are listed anew, the large and the medium one are taken
 * out of the list, and the layout is asked whether it fits. Only then are positions and scales
 * set. Take removes what it returns, so what stands out isn't placed again among the goods. The
 * result begins with the large item, then the medium one, then the goods.
 */
#include "meta/rewards/bundles/BundleArrangement.h"

#include "core/Assert.h"

namespace Quorvel {

ENUM(GenericBundleLayoutType, OnlyGold, GoldAndGoods, OnlyGoods)
ENUM(OfferLayout, None, SingleOfferLayout, DoubleOfferLayout, TrippleOfferLayout, SnakeOfferLayout)
RECORD(GenericBundleLayout, layoutType, offer, goldPosition, goldScale, mediumPosition, mediumScale,
       mostGoods, goods, items, goodsPosition, goodsScale)
DATA_ASSET(OfferItemsPositionProvider, FIELDS(giftPositionsByGiftAmount_, giftPositionsByGiftAmountWithGold_))

namespace {

using Items = std::vector<ArrangedItem>;

// In the order in which they are shown, without a place yet. What there is none of isn't shown, also when an
// offer is about it.
Items Contents(const BundleView& view) {
  Items items;
  if (view.gold > 0) items.push_back({.item = GoodTypes::Gold, .amount = view.gold});
  const auto mostPacks = ShownCardPack(view.bundle);
  for (const auto& [kind, amount] : ShownGoods(view.bundle)) {
    if (kind == GoodKind(GoodTypes::Gold)) continue;
    // Only offers show all kinds of packs. Elsewhere it is one, and gold carries it.
    const bool isPack = std::holds_alternative<GoodAssetProvider::Pack>(kind);
    // With two of pack A, five of pack B and no gold, a plain bundle lists B alone; with gold it
    // lists neither.
    const bool isShown = view.specialOfferType != SpecialOfferType::None ||
                         (view.gold <= 0 && mostPacks && kind == GoodKind(mostPacks->first));
    if (!isPack || isShown) items.push_back({.item = kind, .amount = amount});
  }
  for (int i = 0; i < view.extraGoods; ++i) items.push_back({.amount = 1, .extraGood = i});
  return items;
}

std::optional<ArrangedItem> Take(Items& items, const GoodKind& kind) {
  // Extra goods are passed over, because their item is just a default value that may equal a real
  // kind.
  const auto found = std::ranges::find_if(
      items, [&](const ArrangedItem& one) { return !one.extraGood && one.item == kind; });
  if (found == items.end()) return std::nullopt;
  const ArrangedItem item = *found;
  items.erase(found);
  return item;
}

bool HasFocus(SpecialOfferType type, OfferLayout layout) {
  switch (type) {
    case SpecialOfferType::Bundle:
    case SpecialOfferType::Centralized:
    case SpecialOfferType::Cone:
    case SpecialOfferType::NewLadder:
      return true;
    case SpecialOfferType::Pack:
      return layout == OfferLayout::DoubleOfferLayout;
    case SpecialOfferType::Sale:
    case SpecialOfferType::Horizontal:
    case SpecialOfferType::SnakeLadder:
    case SpecialOfferType::None:
      break;
  }
  return false;
}

// Where this holds, gold stays in the list with the goods, unless it is itself the focused item.
bool IsGoldAmongGoods(SpecialOfferType type, OfferLayout layout) {
  if (layout == OfferLayout::None) return false;
  return layout == OfferLayout::SnakeOfferLayout || type == SpecialOfferType::Sale ||
         type == SpecialOfferType::Horizontal ||
         (type == SpecialOfferType::Pack && layout == OfferLayout::SingleOfferLayout);
}

// Tries in turn the item the offer is about, then gold, then, for offers with a focus, the first
// item left. A layout with gold among the goods ends the search after the first step. When only
// extra goods are left, Take finds nothing and no item is large.
std::optional<ArrangedItem> TakeLarge(Items& items, const BundleView& view, OfferLayout layout) {
  const bool hasFocus = HasFocus(view.specialOfferType, layout);
  if (hasFocus) {
    if (const auto main = Take(items, GetBigFocusedItem(view.bundle).Item)) return main;
  }
  if (IsGoldAmongGoods(view.specialOfferType, layout)) return std::nullopt;
  if (const auto gold = Take(items, GoodTypes::Gold)) return gold;
  return hasFocus && !items.empty() ? Take(items, items.front().item) : std::nullopt;
}

// Whether an item of a horizontal offer stands higher than the one before. On one of two cards there is room
// for two or three of them beside each other.
bool IsHigher(int item, int count, OfferLayout layout, bool inPairs) {
  // Items count from 1. Outside DoubleOfferLayout, or with up to two items, each one after the
  // first goes up a step: three stand at 0, 30 and 60.
  if (layout != OfferLayout::DoubleOfferLayout || count <= 2) return item >= 2;
  // Five items rise at 2 and 4, giving 0, 30, 30, 60, 60; six rise at 3 and 5, giving 0, 0, 30,
  // 30, 60, 60.
  if (count <= 7 || inPairs) return item >= 2 && item % 2 == (count % 2 == 1 ? 0 : 1);
  // Eight rise at 3 and 6, for rows of two, three and three; nine rise at 4 and 7, for three rows
  // of three. From ten on, without pairs, none rises.
  return (count == 8 && item % 3 == 0) || (count == 9 && item >= 4 && item % 3 == 1);
}

void Rise(Items& row, const BundleView& view, OfferLayout layout) {
  constexpr float rise = 30;
  const int count = static_cast<int>(row.size());
  // Needs a row that isn't empty; Arrange returns earlier when there are no goods. A ray on the
  // first item marks what the offer is about.
  const bool inPairs = view.isMiddleCard && !row.front().hasRay;
  float offsetY = 0;
  for (int i = 0; i < count; ++i) {
    if (IsHigher(i + 1, count, layout, inPairs)) offsetY += rise;
    row[static_cast<std::size_t>(i)].position.y += offsetY;
  }
}

// What stands out of a bundle, beside each other in the middle when there is nothing else.
Items ArrangeFocus(std::optional<ArrangedItem> large, std::optional<ArrangedItem> medium,
                   SpecialOfferType type, const GenericBundleLayout& layout, bool isAlone) {
  Items arranged;
  if (large) {
    large->position = layout.goldPosition;
    large->scale = layout.goldScale;
    large->hasRay = type == SpecialOfferType::Bundle;
    arranged.push_back(*large);
  }
  if (medium) {
    // IsValid has turned down layouts without this position when there is a medium item.
    medium->position = *layout.mediumPosition;
    medium->scale = layout.mediumScale;
    medium->hasRay = medium->hasPlus = type != SpecialOfferType::Bundle;
    arranged.push_back(*medium);
  }
  if (isAlone && medium) {
    // A medium item is sought only beside a large one, so both are there. With x at -100 and 60
    // the middle is -20, and they end up at -80 and 80.
    const float middle = (arranged[0].position.x + arranged[1].position.x) / 2;
    for (ArrangedItem& item : arranged) item.position.x -= middle;
  }
  return arranged;
}

// The items with what stands out of them first; none when the layout is for other bundles.
std::optional<Items> Arrange(const BundleView& view, const GenericBundleLayout& layout) {
  const SpecialOfferType type = view.specialOfferType;
  Items goods = Contents(view);
  auto large = TakeLarge(goods, view, layout.offer);
  std::optional<ArrangedItem> medium;
  if (large && HasFocus(type, layout.offer) && type != SpecialOfferType::NewLadder)
    medium = Take(goods, GetMediumFocusedItem(view.bundle, large->item).Item);
  if (type == SpecialOfferType::Horizontal) {
    if (auto main = Take(goods, GetBigFocusedItem(view.bundle).Item)) {
      main->hasRay = true;
      goods.insert(goods.begin(), *main);
    }
  }

  const int count = static_cast<int>(goods.size());
  // The amount of whatever is large counts as the gold, so a large good also needs a layout that
  // wants gold.
  if (!layout.IsValid(large ? large->amount : 0, count + (medium ? 1 : 0), medium.has_value()))
    return std::nullopt;
  Items arranged = ArrangeFocus(large, medium, type, layout, count == 0);
  if (count == 0) return arranged;
  PositionProvider::Positions places = layout.PlacesFor(count);
  if (places.Count() > count) {
    // With one place more than goods, the first is the large item's; dropping it afterwards makes
    // place i that of good i again.
    arranged.front().position = places.Item(0) * layout.goodsScale;
    places.positions.erase(places.positions.begin());
  }
  for (int i = 0; i < count; ++i) {
    ArrangedItem& item = goods[static_cast<std::size_t>(i)];
    item.position = layout.goodsPosition + places.Item(i) * layout.goodsScale;
    item.scale = places.Scale().x * layout.goodsScale;
  }
  if (type == SpecialOfferType::Horizontal && !view.activeBonus) Rise(goods, view, layout.offer);
  std::ranges::move(goods, std::back_inserter(arranged));
  return arranged;
}

}  // namespace

std::optional<std::pair<GoodAssetProvider::Pack, int>> ShownCardPack(const Bundle& bundle) {
  if (HasInvalidCardPackItem(bundle) || bundle.cardPacks.empty()) return {};
  const auto most =
      std::ranges::max_element(bundle.cardPacks, {}, [](const auto& pack) { return pack.second; });
  if (most->second <= 0) return {};
  return std::pair(most->first, most->second);
}

bool GenericBundleLayout::IsValid(int gold, int totalGoods, bool mediumLayout) const {
  if (layoutType == GenericBundleLayoutType::OnlyGold) return gold > 0 && totalGoods == 0;
  const bool wantsGold = layoutType == GenericBundleLayoutType::GoldAndGoods;
  // With mostGoods at 3, two goods and a medium one fit, and one more good doesn't.
  if (mostGoods > 0 && totalGoods > mostGoods) return false;
  return totalGoods > 0 && wantsGold == (gold > 0) && mediumPosition.has_value() == mediumLayout;
}

PositionProvider::Positions GenericBundleLayout::PlacesFor(int goodsCount) const {
  if (!items) return goods->PositionsFor(goodsCount);
  // Three goods beside gold need four places: from the lists with gold or, if none has four, from
  // PositionsFor(4).
  const bool withGold = layoutType == GenericBundleLayoutType::GoldAndGoods && !mediumPosition;
  const auto* known = items->GetPositions(goodsCount, withGold);
  return known ? *known : items->PositionsFor(goodsCount + (withGold ? 1 : 0));
}

const PositionProvider::Positions* OfferItemsPositionProvider::GetPositions(int giftCount,
                                                                            bool withGold) const {
  if (!withGold) return GetPositions(giftCount);
  // These lists count the gold's place too, hence one more. The pointer returned leads into this
  // object's own list, so it must not outlive it.
  const auto found = std::ranges::find(giftPositionsByGiftAmountWithGold_, giftCount + 1, &Positions::Count);
  return found == giftPositionsByGiftAmountWithGold_.end() ? nullptr : &*found;
}

std::vector<ArrangedItem> ArrangeBundle(const BundleView& view,
                                        const std::vector<GenericBundleLayout>& layouts) {
  for (const GenericBundleLayout& layout : layouts) {
    if (auto items = Arrange(view, layout)) return *std::move(items);
  }
  Assert::IsTrue(false, [&] { return "no layout for the bundle " + view.bundle.id; });
  return {};
}

}  // namespace Quorvel
