/*
 * Dresses one card with a sticker's pictures, or with the empty place for its rarity, and turns it
 * between back and front. Pictures load asynchronously, so SetCard and ClearCard each begin a new
 * numbered dressing, and an answer for an older number is dropped. The flip only sets an animator
 * trigger; the clip then calls ShowFront, which reads the rarity and the new mark stored before.
 */
#include "meta/collectables/CollectableCard.h"

#include "meta/collectables/AlbumAddressables.h"
#include "meta/collectables/CollectablesSetting.h"
#include "player/Lookups.h"
#include "presentation/assets/SolitaireAddressableManager.h"

namespace Quorvel {

COMPONENT(CollectableCard, Component,
          FIELDS(noCard_, mainImage_, frame_, cardBack_, emptyCardTiers_, newIndicatorGO_, front_, shine_,
                 counter_, cardAnimator_, group_, examineButton_),
          METHODS(ShowFront))

void CollectableCard::OnWake() { shine_->SetKeepsStateWhileDisabled(true); }

// The image stays off until its own sprite arrives, so a reused card doesn't show the picture of
// its last sticker meanwhile.
void CollectableCard::Load(const std::string& address, const Handle<UiImage>& image) {
  image->SetEnabled(false);
  Lookups::Assets().LoadAddressableAsset<SpriteRef>(
      address, WhileAlive(*this, [this, image, dressing = dressing_](const SpriteRef& sprite) {
        if (dressing != dressing_) return;
        image->SetSprite(sprite);
        image->SetEnabled(true);
      }));
}

void CollectableCard::SetCard(const CollectablesSetting& album, int set, int card, int count, bool isNew) {
  const auto* saved = album.FindCard(set, card);
  if (!saved) return ClearCard(CollectablesModel::Rarity::Common);
  // Has to come before the calls of Load, because each of them captures the number of the dressing
  // it loads for.
  ++dressing_;
  isHeld_ = true;
  isNew_ = isNew;
  rarity_ = static_cast<CollectablesModel::Rarity>(saved->Rarity.Value());
  const EventAddressable event(album.EventMotivesId.Value());
  const CollectableThemeAddressable theme(event, set);
  Load(event.GetMotiveSpriteAddress(saved->Motive.Value()), mainImage_);
  Load(theme.GetCardSpriteAddress(rarity_), frame_);
  Load(theme.CardBackAddress(), cardBack_);
  noCard_->SetEnabled(false);
  // One copy needs no number: a count of 1 passes 0, a count of 3 passes 3.
  counter_->SetAmount(count >= 2 ? count : 0, true);
  ShowFront();
}

void CollectableCard::ClearCard(CollectablesModel::Rarity rarity) {
  ++dressing_;
  isHeld_ = isNew_ = false;
  noCard_->SetEnabled(true);
  // A rarity beyond the list takes the last picture: with four tiers, 6 becomes 3. The list must
  // hold at least one.
  const std::size_t tier =
      std::clamp<std::size_t>(static_cast<std::size_t>(rarity), 0, emptyCardTiers_.size() - 1);
  noCard_->SetSprite(emptyCardTiers_[tier]);
  front_->SetActive(false);
  cardBack_->Object().SetActive(false);
  newIndicatorGO_->SetActive(false);
  counter_->ForceHide();
}

void CollectableCard::ShowBack() {
  front_->SetActive(false);
  cardBack_->Object().SetActive(true);
  newIndicatorGO_->SetActive(false);
}
void CollectableCard::ShowFront() {
  front_->SetActive(true);
  cardBack_->Object().SetActive(false);
  newIndicatorGO_->SetActive(isNew_);
  const bool shines = rarity_ > CollectablesModel::Rarity::Rare;
  shine_->Object().SetActive(shines);
  // The trigger is set after the shine's object is switched on. Epic has its own; what lies above
  // it shares the legendary one.
  if (shines)
    shine_->SetTrigger(rarity_ == CollectablesModel::Rarity::Epic ? FxEpicTrigger : FxLegendaryTrigger);
}

void CollectableCard::FlipCard(bool isNew) {
  // Stored before the flip starts, since ShowFront decides by it whether the indicator appears.
  isNew_ = isNew;
  cardAnimator_->SetTrigger(isNew ? FlipNewAnimTrigger : FlipAnimTrigger);
}
bool CollectableCard::IsCurrentAnimationFinished() const {
  return cardAnimator_->CurrentState().NormalizedTime >= 1;
}

}  // namespace Quorvel
