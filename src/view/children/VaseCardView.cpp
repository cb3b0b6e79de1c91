/*
 * Shows a vase that counts its flowers and bursts when it is complete. UpdateContent applies the
 * colour's theme and sets the counts, and ReverseFill takes flowers back. Both end in
 * UpdateFilledState, which brings the counter, the animator's trigger and the sound in line with
 * currentlyFilled_. Complete returns the closing sequence as a command and leaves it to the caller
 * to run it.
 */
#include "view/children/VaseCardView.h"

#include "core/types/Sounds.h"
#include "view/children/LateEnd.h"

namespace Quorvel::View {

RECORD(ColorTheme, color, objectsToActivate)
RECORD_OF(VaseTheme, ColorTheme, counterMaterial, flowerSprite, vaseSpriteFront, vaseSpriteBack)
COMPONENT(VaseCardView, ChildCardView<>,
          FIELDS(fillText_, sortingGroup_, colors_, vaseFront_, vaseBack_, flowers_, vaseAnimator_,
                 FinalParticlesBurst_))

void VaseCardView::OnWake() {
  CheckThemes(colors_);
  for (const VaseTheme& theme : colors_) {
    Assert::IsNotNull(theme.flowerSprite, "flowerSprite");
    Assert::IsNotNull(theme.vaseSpriteFront, "vaseSpriteFront");
    Assert::IsNotNull(theme.vaseSpriteBack, "vaseSpriteBack");
  }
  Assert::IsTrue(!flowers_.empty(), "flowers");
}

void VaseCardView::ChangeRenderMode(CardViewRenderMode renderMode) {
  if (!vaseAnimator_) return;
  const bool isFront = renderMode == CardViewRenderMode::Front;
  vaseAnimator_->Object().SetActive(isFront);
  if (!isFront) return;
  vaseAnimator_->Play("VaseCardIdle", -1, 1);
  // Must come after SetActive, because the fill trigger is set only while the animator is active
  // and enabled.
  UpdateFilledState();
}

void VaseCardView::UpdateContent(const VaseCardViewContent& content) {
  // Without a matching theme the old look stays, but the counts below are still taken over.
  if (const VaseTheme* theme = ApplyTheme(colors_, content.color)) {
    TakeSprite(vaseFront_, theme->vaseSpriteFront);
    TakeSprite(vaseBack_, theme->vaseSpriteBack);
    if (fillText_) fillText_->SetStyle(theme->counterMaterial);
    for (const SpriteRendererRef& flower : flowers_) TakeSprite(flower, theme->flowerSprite);
  }
  currentlyFilled_ = content.filled;
  total_ = content.capacity;
  UpdateFilledState();
}

void VaseCardView::UpdateFilledState() {
  if (fillText_) fillText_->SetText(fmt::format("{}/{}", currentlyFilled_, total_));
  if (vaseAnimator_ && vaseAnimator_->IsActiveAndEnabled()) {
    vaseAnimator_->ResetTrigger(shownFill_);  // undone unseen
    // 3 flowers give "Collect3", 7 are capped to "Collect5", and 0 gives "Idle".
    shownFill_ = currentlyFilled_ > 0 ? fmt::format("Collect{}", std::min(currentlyFilled_, 5)) : "Idle";
    vaseAnimator_->SetTrigger(shownFill_);
  }
  // Only a rise is heard: going from 0 to 3 in one update pops once, and an undo from 3 to 2 is
  // silent.
  if (currentlyFilled_ > lastFilled_) PlayAudio(SoundEffectType::SeedVaseFlowerPop);
  lastFilled_ = currentlyFilled_;
}

void VaseCardView::ReverseFill(int flowersLeft) {
  currentlyFilled_ = flowersLeft;
  UpdateFilledState();
}

CommandDelegate VaseCardView::Complete(Handle<SceneObject> anchor) {
  if (sortingGroup_) sortingGroup_->SetSortingLayer("Top");
  // The parts start together: the hop at 0 s, the burst's sound at about 1.08 s, the handover of
  // the particles at about 2.58 s and their end 1.08 s later.
  return Commands::Parallel(
      Commands::Do([animator = vaseAnimator_] {
        if (animator) animator->SetTrigger("Complete");
        PlayAudio(SoundEffectType::SeedVaseHopsOut);
      }),
      Commands::Delayed(65.0 / 60, Commands::PlayAudio(SoundEffectType::SeedVaseBurst)),
      // The burst outlives the card, unless it was skipped.
      Commands::DelayedAction(155.0 / 60, [burst = FinalParticlesBurst_, anchor, animator = vaseAnimator_] {
        if (!burst || !burst->ActiveSelf()) return;
        if (animator) animator->SetKeepsStateWhileDisabled(true);  // else it hides the burst
        burst->SetParent(anchor.Get());
        DestroyAfter(*burst, 65.0 / 60);
      }));
}

}  // namespace Quorvel::View
