#include "meta/economy/bundles/BundleArrangement.h"

#include "core/Assert.h"
#include "meta/economy/spin/LuckyWheels.h"

namespace Quorvel {

ENUM(GenericBundleLayoutType, OnlyGold, GoldAndGoods, OnlyGoods)
RECORD(GenericBundleLayout, layoutType, goldPosition, goldScale, mediumPosition, mediumScale, goods,
       goodsPosition, goodsScale)

namespace {

constexpr float riseOfEach = 30;

using Items = std::vector<ArrangedItem>;

// In the order in which they are shown, without a place yet.
Items Contents(const Bundle& bundle, int gold, BundleFocus focus) {
  Items items;
  if (gold > 0) items.push_back({GoodTypes::Gold, gold});
  for (const auto& [good, amount] : bundle.goods) {
    if (good != GoodTypes::Gold && amount > 0) items.push_back({good, amount});
  }
  const auto pack = ShownCardPack(bundle);
  if (pack && focus != BundleFocus::None) {
    for (const auto& [kind, amount] : bundle.cardPacks) {
      if (amount > 0) items.push_back({kind, amount});
    }
  } else if (pack && gold <= 0) {
    items.push_back({pack->first, pack->second});  // gold carries it
  }
  for (const auto& [wheel, count] : bundle.spins) {
    if (LuckyWheels::IsActive(wheel)) items.push_back({LuckyWheels::AssetOf(wheel), count});
  }
  return items;
}

std::optional<ArrangedItem> Take(Items& items, const FocusedItem::Kind& kind) {
  const auto found = std::ranges::find(items, kind, &ArrangedItem::item);
  if (found == items.end()) return std::nullopt;
  const ArrangedItem item = *found;
  items.erase(found);
  return item;
}

std::optional<ArrangedItem> TakeLarge(Items& items, const Bundle& bundle, BundleFocus focus) {
  const bool hasFocus = focus != BundleFocus::None && focus != BundleFocus::Rising;
  if (hasFocus) {
    if (const auto main = Take(items, GetBigFocusedItem(bundle).Item)) return main;
  }
  if (const auto gold = Take(items, GoodTypes::Gold)) return gold;
  return hasFocus && !items.empty() ? Take(items, items.front().item) : std::nullopt;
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
  return totalGoods > 0 && wantsGold == (gold > 0) && mediumPosition.has_value() == mediumLayout;
}

std::vector<ArrangedItem> ArrangeBundle(const Bundle& bundle, int gold, BundleFocus focus,
                                        const std::vector<GenericBundleLayout>& layouts) {
  Items goods = Contents(bundle, gold, focus), arranged;
  auto large = TakeLarge(goods, bundle, focus);
  std::optional<ArrangedItem> medium;
  if (large && (focus == BundleFocus::LargeShines || focus == BundleFocus::MediumShines))
    medium = Take(goods, GetMediumFocusedItem(bundle, large->item).Item);
  if (focus == BundleFocus::Rising) {
    if (auto main = Take(goods, GetBigFocusedItem(bundle).Item)) {
      main->hasRay = true;
      goods.insert(goods.begin(), *main);
    }
  }

  const int count = static_cast<int>(goods.size());
  const auto layout = std::ranges::find_if(layouts, [&](const auto& one) {
    return one.IsValid(large ? large->amount : 0, count + (medium ? 1 : 0), medium.has_value());
  });
  Assert::IsTrue(layout != layouts.end(), [&] { return "no layout for the bundle " + bundle.id; });
  if (layout == layouts.end()) return {};
  if (large) {
    large->position = layout->goldPosition;
    large->scale = layout->goldScale;
    large->hasRay = focus == BundleFocus::LargeShines;
    arranged.push_back(*large);
  }
  if (medium) {
    medium->position = *layout->mediumPosition;
    medium->scale = layout->mediumScale;
    medium->hasRay = medium->hasPlus = focus == BundleFocus::MediumShines;
    arranged.push_back(*medium);
  }
  if (count == 0) return arranged;
  const PositionProvider::Positions places = layout->goods->PositionsFor(count);
  for (int i = 0; i < count; ++i) {
    ArrangedItem& item = goods[static_cast<std::size_t>(i)];
    item.position = layout->goodsPosition + places.Item(i) * layout->goodsScale;
    if (focus == BundleFocus::Rising) item.position.y += riseOfEach * static_cast<float>(i);
    item.scale = places.Scale().x * layout->goodsScale;
    arranged.push_back(item);
  }
  return arranged;
}

}  // namespace Quorvel
