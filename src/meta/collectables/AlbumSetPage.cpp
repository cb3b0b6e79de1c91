#include "meta/collectables/AlbumSetPage.h"

#include <numbers>

#include "commands/Ease.h"
#include "commands/extension/SceneObjectExtension.h"
#include "core/services/Audio.h"
#include "core/types/Sounds.h"
#include "engine/Engine.h"
#include "meta/collectables/Album.h"
#include "meta/collectables/AlbumAddressables.h"
#include "meta/collectables/AlbumRewards.h"
#include "meta/collectables/CollectablesSetting.h"
#include "meta/collectables/ThemeTab.h"
#include "player/Lookups.h"
#include "presentation/assets/SolitaireAddressableManager.h"
#include "tutorial/FTUEManager.h"

namespace Quorvel {

COMPONENT(AlbumSetPage, Component,
          FIELDS(themeOverlay_, logo_, meterFillBar_, veil_, mainCounter_, completionBar_, rewardedSet_,
                 cards_, goodItemAnchor_, card_, goodItem_, positionProvider_),
          METHODS(LowerCard))

namespace {

constexpr float examinedScale = 3.2f;
constexpr double liftDuration = 0.35, bounceDuration = 3;

}  // namespace

void AlbumSetPage::Show(int set) {
  PutCardBack();
  set_ = set;
  CollectablesSetting& album = Album::Saved();
  const CollectableThemeAddressable theme(EventAddressable(album.EventMotivesId.Value()), set);
  const auto isStillOpen = [this, set](const std::string&, const SpriteRef&) { return set == set_; };
  auto& assets = Lookups::Assets();
  assets.LoadOnImage(theme.PageSpriteAddress(), themeOverlay_, WhileAlive(*this, isStillOpen));
  assets.LoadOnImage(theme.LogoSpriteAddress(), logo_, WhileAlive(*this, isStillOpen));

  auto& saved = album.Sets[set];
  const int count = saved.Cards.Count();
  LayOutCards(count);
  for (int i = 0; i < count; ++i) {
    auto& card = saved.Cards[i];
    CollectableCard& view = *views_[static_cast<std::size_t>(i)];
    if (card.Amount.Value() > 0) {
      view.SetCard(album, set, i, card.Amount.Value(), card.IsNew.Value());
    } else {
      view.ClearCard(static_cast<CollectablesModel::Rarity>(std::max(card.Rarity.Value(), 0)));
    }
    card.IsNew.SetValue(false);
  }
  ThemeCounter::SetCounter(*mainCounter_, static_cast<float>(saved.CountOfUniqueCards()), count,
                           meterFillBar_.Get());
  ShowReward();
}

void AlbumSetPage::LayOutCards(int count) {
  while (std::cmp_less(views_.size(), count)) {
    auto& view = *card_->Instantiate(cards_.Get()).Get<CollectableCard>();
    taps_.push_back(view.ExamineButton().Clicked.Subscribe([this, &view] { OnCardClicked(view); }));
    views_.emplace_back(view);
  }
  const PositionProvider::Positions places = positionProvider_->PositionsFor(count);
  for (int i = 0; std::cmp_less(i, views_.size()); ++i) {
    SceneObject& view = views_[static_cast<std::size_t>(i)]->Object();
    view.SetActive(i < count);
    if (i >= count) continue;
    UiRect::Of(view)->SetAnchoredPosition(places.Item(i));
    view.SetLocalScale(glm::vec3(places.Scale(), 1));
  }
}

void AlbumSetPage::ShowReward() {
  Extension::DestroyAll(goodItems_);
  CollectablesSetting& album = Album::Saved();
  const bool isClaimed = album.Sets[set_].Claimed.Value();
  completionBar_->SetActive(!isClaimed);
  rewardedSet_->SetActive(isClaimed);
  std::vector<std::pair<GoodTypes, int>> goods;
  const auto reward =
      isClaimed ? album.Sets[set_].Rewards.ParsedValue() : AlbumRewards::RewardOfSet(album, set_);
  for (const auto& [good, amount] : reward) {
    if (amount > 0) goods.emplace_back(good, amount);
  }
  constexpr float amountHeight = 30, size = 0.7f;
  const float distance = isClaimed ? 170 : 200;
  // The stamp of a paid page ends the row.
  UiRect& stamp = *UiRect::Of(*rewardedSet_);
  const float stampWidth = isClaimed ? stamp.Size().x : 0;
  const float left = -(static_cast<float>(goods.size()) * distance + stampWidth) / 2;
  stamp.SetAnchoredPosition({-left - stampWidth / 2, stamp.AnchoredPosition().y});
  for (std::size_t i = 0; i < goods.size(); ++i) {
    const auto [good, amount] = goods[i];
    GoodItem& item = *goodItem_->Instantiate(&goodItemAnchor_->Object()).Get<GoodItem>();
    UiRect::Of(item.Object())
        ->SetAnchoredPosition(
            {left + (static_cast<float>(i) + 0.5f) * distance, isClaimed ? -amountHeight : 0});
    item.Object().SetLocalScale(glm::vec3(size));
    const bool hasBottomIndicator = good == GoodTypes::Gold || good == GoodTypes::RefillRewardUpgrade;
    item.UpdateContent(item.Assets().GetGoodSprite(good), amount, hasBottomIndicator, 1 / size, isClaimed);
    goodItems_.emplace_back(item);
  }
}

// --- looking at one sticker

void AlbumSetPage::OnCardClicked(CollectableCard& card) {
  if (examined_) return LowerCard();
  if (!card.IsHeld() || FTUEManager::Running()) return;
  PlayAudio(SoundEffectType::CollectablesBookShowCollectable);
  examined_ = card;
  if (HoldPopup) examining_ = HoldPopup();
  place_ = UiRect::Of(card.Object())->AnchoredPosition();
  scale_ = card.Object().LocalScale().x;
  order_ = card.Object().SiblingIndex();
  veil_->Object().SetActive(true);
  veil_->Object().SetAsLastSibling();
  card.Object().SetAsLastSibling();
  isGoingBack_ = false;
  lift_ = stand_ = 0;
}

void AlbumSetPage::LowerCard() {
  if (examined_ && !std::exchange(isGoingBack_, true))
    PlayAudio(SoundEffectType::CollectablesBookCloseCollectable);
}

void AlbumSetPage::OnFrame() {
  if (examined_) StepLift(GetEngine().DeltaTime());
}

void AlbumSetPage::StepLift(double deltaTime) {
  lift_ = std::clamp(lift_ + (isGoingBack_ ? -deltaTime : deltaTime) / liftDuration, 0.0, 1.0);
  if (isGoingBack_ && lift_ == 0) return PutCardBack();
  stand_ = lift_ == 1 ? stand_ + deltaTime : 0;
  const auto way = static_cast<float>(Ease::InOutSin()(lift_));
  const auto sway = static_cast<float>(15 * std::sin(stand_ * 2 * std::numbers::pi / bounceDuration));
  UiRect::Of(examined_->Object())->SetAnchoredPosition(glm::mix(place_, glm::vec2(0, sway), way));
  examined_->Object().SetLocalScale(glm::vec3(glm::mix(scale_, examinedScale, way)));
  veil_->SetAlpha(0.8f * way);
}

void AlbumSetPage::PutCardBack() {
  if (veil_) {
    veil_->Object().SetActive(false);
    veil_->Object().SetAsFirstSibling();
  }
  if (examined_) {
    UiRect::Of(examined_->Object())->SetAnchoredPosition(place_);
    examined_->Object().SetLocalScale(glm::vec3(scale_));
    examined_->Object().SetSiblingIndex(order_);
  }
  examined_ = nullptr;
  examining_.End();
}

}  // namespace Quorvel
