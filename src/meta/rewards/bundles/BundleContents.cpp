/*
 * Fills tiles with a bundle's goods and one kind of its sticker packs, and later lets them fly off
 * one by one. Show first gathers what to draw as functions, then decides how many of them fit, and
 * then runs them on tiles that it keeps and uses again. RewardAnimation works on those same tiles,
 * so Show has to come first.
 */
#include "meta/rewards/bundles/BundleContents.h"

#include "commands/TransformTweens.h"
#include "core/services/Localization.h"
#include "meta/rewards/bundles/BundleArrangement.h"
#include "meta/rewards/bundles/GenericBundleItem.h"
#include "meta/rewards/bundles/PopupStickerPackInfo.h"
#include "meta/rewards/ShortRewardTransition.h"

namespace Quorvel {

COMPONENT(BundleContents, Component, FIELDS(goodItem_, (more_, MayBeUnbound), positions_, scale_),
          METHODS(ShowPackInfo))

void BundleContents::ShowPackInfo() { ShowStickerPackInfo(bundle_); }

bool BundleContents::Show(const Bundle& bundle) {
  bundle_ = bundle;
  std::vector<std::function<void(GoodItem&)>> tiles;
  for (const auto& [good, amount] : bundle.goods) {
    if (good != GoodTypes::Gold && amount > 0)
      tiles.emplace_back([=](GoodItem& item) { item.UpdateContent(good, amount); });
  }
  if (const auto pack = ShownCardPack(bundle)) {
    const auto show = [pack](GoodItem& item) {
      item.UpdateContent(item.Assets().GetPackSprite(pack->first), pack->second, false);
      item.Picture().SetLocalScale(glm::vec3(0.5f));  // packs are drawn twice as large as other goods
    };
    tiles.insert(more_ ? tiles.begin() : tiles.end(), show);  // not among those that are left out
  }
  constexpr std::size_t beside = 2, most = 3;
  // Three tiles are all shown; of five, two are shown and the sign stands for three. The sign thus
  // never stands for a single one.
  const std::size_t hidden = more_ && tiles.size() > most ? tiles.size() - beside : 0;
  if (more_) more_->Object().SetActive(hidden > 0);
  if (hidden > 0) more_->SetText(TranslatePlural("piggyBank_extraItems", static_cast<int>(hidden)));
  tiles.resize(tiles.size() - hidden);
  const int count = static_cast<int>(tiles.size()) + (hidden > 0 ? 1 : 0);
  const PositionProvider::Positions places = positions_->PositionsFor(count);
  // The sign takes the last place, after the tiles that are left.
  if (hidden > 0) UiRect::Of(more_->Object())->SetAnchoredPosition(places.Item(count - 1) * scale_);
  for (int i = 0; i < static_cast<int>(tiles.size()); ++i) {
    const auto index = static_cast<std::size_t>(i);
    if (index >= items_.size()) items_.push_back(goodItem_->Instantiate(&Object()).Get<GoodItem>());
    GoodItem& item = *items_[index];
    item.Object().SetActive(true);
    UiRect::Of(item.Object())->SetAnchoredPosition(places.Item(i) * scale_);
    item.Object().SetLocalScale(glm::vec3(places.Scale() * scale_, 1));
    // Has to come before the tile's function: that of a pack halves the picture, and a reused tile
    // would keep that scale for an ordinary good.
    item.Picture().SetLocalScale(glm::vec3(1));
    tiles[index](item);
  }
  for (std::size_t i = tiles.size(); i < items_.size(); ++i) items_[i]->Object().SetActive(false);
  return !tiles.empty();
}

CommandDelegate BundleContents::RewardAnimation(int index) {
  const auto fly = [this, place = static_cast<std::size_t>(index)] {
    // Checked when the delay is over, since the tiles may have changed by then. A place without a
    // tile, or with its picture switched off, plays nothing.
    if (place >= items_.size() || !items_[place]->Picture().IsActive()) return Commands::None();
    GoodItem& tile = *items_[place];
    const SpriteRef picture = tile.Picture().Get<UiImage>()->GetSprite();
    SceneObject& object = tile.Assets().GetShortRewardTransitionPrefab()->Instantiate(&Object());
    object.SetPosition(tile.Picture().Position());
    auto& reward = *object.Get<ShortRewardTransition>();
    reward.SetRewardSprite(picture, tile.Picture().LocalScale().x);
    // Amount and picture are read before UpdateContent below sets the tile's amount to 0.
    reward.SetIndicatorAmount(tile.GoodAmount());
    reward.InitScale(1.8f * tile.Object().LocalScale().x);  // as large as the picture on the tile
    tile.UpdateContent(picture, 0, false, 0);               // without its badge
    tile.HideIt();
    return Commands::Parallel(GenericBundleItem::FlyWithAmount(reward),
                              Commands::ScaleTo(tile.Object(), 0, 0.25, Ease::InOutSin()));
  };
  constexpr double betweenTiles = 7.0 / 6;
  // Place 0 has no delay, and place 2 has one of 2 * 7/6, about 2.33.
  return Commands::Delayed(betweenTiles * index, Commands::Defer(WhileAlive(*this, fly)));
}

}  // namespace Quorvel
