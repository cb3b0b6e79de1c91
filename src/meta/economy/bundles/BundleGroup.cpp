#include "meta/economy/bundles/BundleGroup.h"

#include "core/Assert.h"
#include "core/extension/Extensions.h"
#include "meta/economy/spin/LuckyWheels.h"
#include "player/Bundles.h"
#include "ui/topbar/TopBar.h"

namespace Quorvel {

ENUM(GenericBundleLayoutType, OnlyGold, GoldAndGoods, OnlyGoods)
RECORD(GenericBundleLayout, layoutType, goldPosition, goldScale, goods, goodsPosition, goodsScale)
COMPONENT(BundleGroup, Component, FIELDS(itemsAnchor_, layouts_, goldItem_, goodItem_, iconProvider_))

bool GenericBundleLayout::IsValid(int gold, int totalGoods) const {
  switch (layoutType) {
    case GenericBundleLayoutType::OnlyGold:
      return gold > 0 && totalGoods == 0;
    case GenericBundleLayoutType::GoldAndGoods:
      return gold > 0 && totalGoods > 0;
    case GenericBundleLayoutType::OnlyGoods:
      return gold <= 0 && totalGoods > 0;
  }
  return false;
}

GenericBundleItem& BundleGroup::CreateItem(const TemplateRef& blueprint, const glm::vec2& place,
                                           float scale) {
  SceneObject& object = blueprint->Instantiate(itemsAnchor_.Get());
  UiRect::Of(object)->SetAnchoredPosition(place);
  object.SetLocalScale(glm::vec3(scale));
  auto* item = object.Get<GenericBundleItem>();
  generatedBundleItems_.emplace_back(item);
  return *item;
}

void BundleGroup::SetContent(const Bundle& bundle, double goldFactor) {
  for (const auto& item : std::exchange(generatedBundleItems_, {})) {
    if (item) item->Object().Destroy();
  }
  const int gold = GetGoldValue(bundle, goldFactor);
  std::vector<std::pair<SpriteRef, int>> goods;
  for (const auto& [good, amount] : bundle.goods) {
    if (good != GoodTypes::Gold && amount > 0)
      goods.emplace_back(iconProvider_->GetOfferSprite(good), amount);
  }
  const auto pack = ShownCardPack(bundle);
  if (pack && gold <= 0) goods.emplace_back(iconProvider_->GetOfferSprite(pack->first), pack->second);
  for (const auto& [wheel, count] : bundle.spins) {
    if (LuckyWheels::IsActive(wheel))
      goods.emplace_back(iconProvider_->GetOfferSprite(LuckyWheels::AssetOf(wheel)), count);
  }

  const int count = static_cast<int>(goods.size());
  const auto layout =
      std::ranges::find_if(layouts_, [&](const auto& one) { return one.IsValid(gold, count); });
  Assert::IsTrue(layout != layouts_.end(), [&] { return "no layout for the bundle " + bundle.id; });
  if (layout == layouts_.end()) return;
  if (gold > 0) {
    auto& item =
        static_cast<GenericBundleGoldItem&>(CreateItem(goldItem_, layout->goldPosition, layout->goldScale));
    item.UpdateItem(iconProvider_->GetOfferSprite(GoodTypes::Gold), Extension::AsGoldString(gold), gold);
    item.UpdateCardPacks(bundle);
  }
  if (count == 0) return;
  const PositionProvider::Positions places = layout->goods->PositionsFor(count);
  for (int i = 0; i < count; ++i) {
    const auto& [icon, amount] = goods[static_cast<std::size_t>(i)];
    CreateItem(goodItem_, layout->goodsPosition + places.Item(i) * layout->goodsScale,
               places.Scale().x * layout->goodsScale)
        .UpdateItem(icon, fmt::format("x{}", amount), amount);
  }
}

void BundleGroup::OnFrame() {
  if (TopBar* bar = TopBar::Instance()) bar->ManualUpdate(Object());
}

CommandDelegate BundleGroup::ShowAnimations(UiRect& safeAreaParent) {
  std::vector<Handle<GenericBundleItem>> items = generatedBundleItems_;
  for (const auto& item : generatedBundleItems_) {
    auto* gold = dynamic_cast<GenericBundleGoldItem*>(item.Get());
    if (gold && gold->GiftStickerPack()) items.emplace_back(gold->GiftStickerPack());
  }
  const Handle<TopBar> bar = TopBar::Instance();
  if (bar) bar->ShowPlayerBar(Object(), safeAreaParent, nullptr, true);
  CommandList flights;
  for (std::size_t i = 0; i < items.size(); ++i) flights.push_back(items[i]->Collect(static_cast<int>(i)));
  return Commands::Sequence(Commands::Parallel(std::move(flights)), Commands::WaitForSeconds(1.0 / 12),
                            Commands::Do([bar] {
                              if (bar) bar->HidePlayerBar(nullptr, true);
                            }));
}

}  // namespace Quorvel
