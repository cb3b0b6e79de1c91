#include "meta/economy/bundles/BundleGroup.h"

#include "core/extension/Extensions.h"
#include "ui/topbar/TopBar.h"

namespace Quorvel {

COMPONENT(BundleGroup, Component, FIELDS(itemsAnchor_, layouts_, goldItem_, goodItem_, iconProvider_))

GenericBundleItem& BundleGroup::CreateItem(const ArrangedItem& content) {
  const bool isGold = content.item == FocusedItem::Kind(GoodTypes::Gold);
  SceneObject& object = (isGold ? goldItem_ : goodItem_)->Instantiate(itemsAnchor_.Get());
  UiRect::Of(object)->SetAnchoredPosition(content.position);
  object.SetLocalScale(glm::vec3(content.scale));
  auto* item = object.Get<GenericBundleItem>();
  const auto icon = [this]<class T>(T kind) -> SpriteRef {
    if constexpr (std::is_same_v<T, std::monostate>) {
      return nullptr;
    } else {
      return iconProvider_->GetOfferSprite(kind);
    }
  };
  item->UpdateItem(std::visit(icon, content.item),
                   isGold ? Extension::AsGoldString(content.amount) : fmt::format("x{}", content.amount),
                   content.amount);
  item->ShowEmphasis(content.hasRay, content.hasPlus);
  generatedBundleItems_.emplace_back(item);
  return *item;
}

void BundleGroup::SetContent(const Bundle& bundle, double goldFactor, BundleFocus focus) {
  for (const auto& item : std::exchange(generatedBundleItems_, {})) {
    if (item) item->Object().Destroy();
  }
  for (const ArrangedItem& content :
       ArrangeBundle(bundle, GetGoldValue(bundle, goldFactor), focus, layouts_)) {
    auto* gold = dynamic_cast<GenericBundleGoldItem*>(&CreateItem(content));
    if (gold) gold->UpdateCardPacks(focus == BundleFocus::None ? bundle : Bundle());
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
