/*
 * Shows a card whose value goes up or down, with one look for the board and another for the waste.
 * UpdateContent merges content into the stored state, so an optional part that is missing keeps
 * its earlier value. Ice level and constraint together decide isChangable_, without which neither
 * the idle nor the value change animation starts. Animate plays the change and has the asset
 * provider dress the card for the new value.
 */
#include "view/children/UpDownCardView.h"

#include "commands/Commands.h"
#include "view/AssetProvider.h"
#include "view/CardView.h"

namespace Quorvel::View {

COMPONENT(UpDownCardView, ChildCardView<>,
          FIELDS(frontRenderer_, suitRenderer_, smallNumberText_, bigNumberText_, bigNumberAlternateText_,
                 upDownCardRenderer_, upDownCardValueChangeRenderer_, (sortingGroup_, MayBeUnbound),
                 cardAnimator_))

// Cards are dressed while they sleep, so this may come before OnWake.
void UpDownCardView::Prepare() {
  // A set defaultScale_ also marks that this has run. The scale must be read before UpdateContent
  // adds scaleFactor_ to it, or the factor would count twice.
  if (defaultScale_) return;
  SetShown({upDownCardValueChangeRenderer_}, false);
  defaultScale_ = bigNumberText_ ? bigNumberText_->Object().LocalScale() : glm::vec3(1);
}

void UpDownCardView::OnWake() {
  Prepare();
  if (cardAnimator_) cardAnimator_->SetKeepsStateWhileDisabled(true);
}

void UpDownCardView::SetAlpha(float alpha) { SetAlphas({upDownCardRenderer_}, alpha); }

void UpDownCardView::ChangeRenderMode(CardViewRenderMode renderMode) {
  Prepare();
  SetShown({smallNumberText_, suitRenderer_, frontRenderer_, upDownCardRenderer_,
            upDownCardValueChangeRenderer_, bigNumberText_},
           renderMode == CardViewRenderMode::Front);
  if (isFrontSideAlways_ == false) SetAnimation(renderMode);
  // The alternate number is missing from the list above: a card that can change keeps it as it
  // was, and here it is only ever hidden.
  if (!isChangable_) SetShown({bigNumberAlternateText_}, false);
}

void UpDownCardView::UpdateContent(const UpDownCardViewContent& content) {
  Prepare();
  TakeSprite(frontRenderer_, content.frontSprite);
  TakeSprite(suitRenderer_, content.suitSprite);
  TakeSprite(smallNumberText_, content.numberSmall);
  TakeSprite(bigNumberText_, content.numberBig);
  TakeSprite(bigNumberAlternateText_, content.numberBigAlternate);
  TakeSprite(upDownCardRenderer_, content.upDownCardSprite);
  TakeSprite(upDownCardValueChangeRenderer_, content.upDownCardSprite);
  // None means no news, so the direction stays known for the choice between StopDown and StopUp.
  if (content.valueChangeType != ValueChangeType::None) valueChangeType_ = content.valueChangeType;
  scaleFactor_ = content.scaleFactor.value_or(scaleFactor_);
  for (const SpriteRendererRef& number : {bigNumberText_, bigNumberAlternateText_}) {
    // Added to the default scale and not to the current one, so updates do not pile up: a default
    // of 1 and a factor of 0.2 give 1.2 however often this runs.
    if (number) number->Object().SetLocalScale(*defaultScale_ + scaleFactor_);
  }
  iceLevel_ = content.iceLevel.value_or(iceLevel_);
  hasUncompleteConstraint_ = content.hasUncompleteConstraint.value_or(hasUncompleteConstraint_);
  isChangable_ = iceLevel_ == 0 && !hasUncompleteConstraint_;
  if (content.isFrontSideAlways) isFrontSideAlways_ = content.isFrontSideAlways;
  // Losing the ability to change stops the animation at once. Gaining it starts nothing here;
  // idling begins with a later change of render mode or a move to the board.
  if (!isChangable_) EnableStopAnimation();
}

void UpDownCardView::OnCardViewHolderStatChanged(CardViewHolderStat stat) {
  if (stat == CardViewHolderStat::Board) {
    // Does nothing on a card that cannot change, so an iced card stays still on the board.
    EnableIdleAnimation();
    EnableWasteVisibility(false);
  } else if (stat == CardViewHolderStat::Waste) {
    EnableStopAnimation();
    EnableWasteVisibility(true);
  }
}

void UpDownCardView::SetAnimation(CardViewRenderMode renderMode) {
  if (renderMode == CardViewRenderMode::Front && isChangable_) {
    EnableIdleAnimation();
  } else {
    EnableStopAnimation();
  }
}

void UpDownCardView::EnableStopAnimation() {
  // Every type but Down, None included, stops in the up pose.
  Trigger(valueChangeType_ == ValueChangeType::Down ? "StopDown" : "StopUp");
}
void UpDownCardView::EnableIdleAnimation() {
  if (isChangable_) Trigger("Idle");
}
void UpDownCardView::EnableValueChangeAnimation() {
  if (isChangable_) Trigger("ValueChange");
}

void UpDownCardView::EnableWasteVisibility(bool visibility) {
  // On the waste the alternate number replaces the big number and both up-down pictures; on the
  // board it is the reverse.
  SetShown({upDownCardValueChangeRenderer_, upDownCardRenderer_, bigNumberText_}, !visibility);
  SetShown({bigNumberAlternateText_}, visibility);
}

Routine UpDownCardView::Animate(std::shared_ptr<const AssetProvider> assetProvider, Handle<CardView> card,
                                ValueCardData newValue, bool hasAnyColourMatchRestriction, bool skipAnim) {
  constexpr double untilEdge = 21.0 / 60;  // of the clip "ValueChange"
  // The copied pointer keeps the provider alive until the delayed update, while the card may be
  // gone by then and is checked.
  const CommandDo update = [=] {
    if (assetProvider && card) {
      assetProvider->UpdateDownCardAssets(*card, newValue, hasAnyColourMatchRestriction);
    }
  };
  if (skipAnim) {
    co_yield Commands::Do(update);
  } else {
    // The new assets come 0.35 seconds after the trigger, 21 frames into the clip. On a card that
    // cannot change no trigger is set, yet the update still follows.
    co_yield Commands::Parallel(
        Commands::Call(Handle<UpDownCardView>(this), &UpDownCardView::EnableValueChangeAnimation),
        Commands::DelayedAction(untilEdge, update));
  }
}

void UpDownCardView::Trigger(const std::string& name) {
  if (!cardAnimator_) return;
  // Clears triggers that the animator has not used yet, so that only the latest request takes
  // effect.
  cardAnimator_->ResetTriggers();
  cardAnimator_->SetTrigger(name);
}

}  // namespace Quorvel::View
