/*
 * Creates the item objects of a bundle and flies them into the top bar. SetContent clears the old
 * items, has ArrangeBundle choose what stands where, and passes each result to CreateItem, which
 * records the new item in generatedBundleItems_. ShowAnimations and PutBack work on that list and
 * on the sticker packs beside gold, which AllItems adds, so they have items to move only after
 * SetContent.
 */
#include "meta/rewards/bundles/BundleGroup.h"

#include "commands/extension/SceneObjectExtension.h"
#include "core/extension/Extensions.h"
#include "ui/topbar/TopBar.h"

namespace Quorvel {

COMPONENT(BundleGroup, Component,
          FIELDS(itemsAnchor_, goodsSeparatorImage_, layouts_, explainsPacks_, goldItem_, goodItem_,
                 iconProvider_))

GenericBundleItem& BundleGroup::CreateItem(const ArrangedItem& content,
                                           const std::vector<ExtraGood>& extraGoods) {
  const bool isGold = content.item == GoodKind(GoodTypes::Gold);
  const ExtraGood* extra =
      content.extraGood ? &extraGoods[static_cast<std::size_t>(*content.extraGood)] : nullptr;
  const TemplateRef& look = extra && extra->itemTemplate ? extra->itemTemplate
                            : isGold                     ? goldItem_
                                                         : goodItem_;
  SceneObject& object = look->Instantiate(itemsAnchor_.Get());
  UiRect::Of(object)->SetAnchoredPosition(content.position);
  object.SetLocalScale(glm::vec3(content.scale));
  auto* item = object.Get<GenericBundleItem>();
  const int amount = extra ? extra->amount : content.amount;
  item->UpdateItem(extra ? extra->iconSprite : iconProvider_->GetOfferSprite(content.item),
                   isGold ? Extension::AsGoldString(amount) : fmt::format("x{}", amount), amount);
  item->ShowEmphasis(content.hasRay, content.hasPlus);
  generatedBundleItems_.emplace_back(item);
  // Called last, so that the callback finds the item filled, placed and recorded.
  if (extra && extra->onCreated) extra->onCreated(*item);
  return *item;
}

void BundleGroup::SetContent(const Bundle& bundle, double goldFactor, BundleStyle style) {
  Extension::DestroyAll(generatedBundleItems_);
  const BundleView view{.bundle = bundle,
                        .gold = GetGoldValue(bundle, goldFactor),
                        .specialOfferType = style.specialOfferType,
                        .activeBonus = style.activeBonus,
                        .isMiddleCard = style.isMiddleCard,
                        .extraGoods = static_cast<int>(style.extraGoods.size())};
  const bool carriesPacks = style.specialOfferType == SpecialOfferType::None;
  goodsSeparatorImage_->SetSprite(style.goodsSeparator);
  const auto& layouts = layouts_.empty() && style.layouts ? *style.layouts : layouts_;
  for (const ArrangedItem& content : ArrangeBundle(view, layouts)) {
    GenericBundleItem& item = CreateItem(content, style.extraGoods);
    GenericBundleItem* pack = std::holds_alternative<GoodAssetProvider::Pack>(content.item) ? &item : nullptr;
    if (auto* gold = dynamic_cast<GenericBundleGoldItem*>(&item)) {
      // Outside offers the gold item carries the packs, as ArrangeBundle then lists none beside
      // gold. In an offer they are items of their own, so the gold gets an empty bundle.
      gold->UpdateCardPacks(carriesPacks ? bundle : Bundle());
      pack = gold->GiftStickerPack();
    }
    if (pack && explainsPacks_) pack->ExplainPacksOf(bundle);
  }
}

std::vector<Handle<GenericBundleItem>> BundleGroup::AllItems() const {
  // A copy, so that adding the packs leaves the member as it is.
  std::vector<Handle<GenericBundleItem>> items = generatedBundleItems_;
  for (const auto& item : generatedBundleItems_) {
    auto* gold = dynamic_cast<GenericBundleGoldItem*>(item.Get());
    if (gold && gold->GiftStickerPack()) items.emplace_back(gold->GiftStickerPack());
  }
  return items;
}

void BundleGroup::PutBack() {
  for (const auto& item : AllItems()) item->PutBack();
}

CommandDelegate BundleGroup::ShowAnimations(UiRect& safeAreaParent, bool resetItems) {
  const std::vector<Handle<GenericBundleItem>> items = AllItems();
  const auto shown = std::make_shared<Busy>();
  // The bar is asked for as soon as this method is called, not when the returned command runs. The
  // shared Busy lives on in the command that ends it.
  if (TopBar* bar = TopBar::Instance())
    *shown = bar->ShowPlayerBar(Object(), safeAreaParent, {.comesAtOnce = true, .goesAtOnce = true});
  // Climbs to the ancestor directly below safeAreaParent, or to the topmost one if safeAreaParent
  // isn't above this group.
  SceneObject* popup = &Object();
  while (popup->Parent() && popup->Parent() != &safeAreaParent.Object()) popup = popup->Parent();
  CommandList flights, returns;
  for (int i = 0; i < std::ssize(items); ++i) {
    const auto& item = items[static_cast<std::size_t>(i)];
    // An empty bundle replaces the one that SetContent gave for explaining at a tap.
    item->ExplainPacksOf({});
    item->FlyOver(*popup);
    flights.push_back(item->Collect(i));
    // Deferred until the flights are over, when the item may be gone; the handle is therefore
    // tested again.
    if (resetItems) returns.push_back(Commands::Defer([item, i] { return item ? item->Reset(i) : nullptr; }));
  }
  // The bar is let go 1/12 of a second after the last flight, and only then do items come back.
  return Commands::Sequence(Commands::Parallel(std::move(flights)), Commands::WaitForSeconds(1.0 / 12),
                            Commands::Do([shown] { shown->End(); }), Commands::Parallel(std::move(returns)));
}

}  // namespace Quorvel
