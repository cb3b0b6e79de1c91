/*
 * Draws the ropes of a tied card, either the back layer or the front layer. Content and render
 * mode arrive in separate calls, so each is stored and Refresh combines them, whichever comes
 * first.
 */
#include "view/children/RopeCardView.h"

namespace Quorvel::View {

COMPONENT(RopeCardView, ChildCardView<>, FIELDS(backRopeRenderer_, frontRopeRenderer_, ropeEffectAnimator_))

void RopeCardView::SetAlpha(float alpha) { SetAlphas({backRopeRenderer_, frontRopeRenderer_}, alpha); }

void RopeCardView::ChangeRenderMode(CardViewRenderMode renderMode) {
  renderMode_ = renderMode;
  Refresh();
}

void RopeCardView::UpdateContent(const RopeCardViewContent& content) {
  TakeSprite(backRopeRenderer_, content.backRopeSprite);
  TakeSprite(frontRopeRenderer_, content.frontRopeSprite);
  CurrentRopeLevel = content.ropeLevel;
  viewEnabled_ = content.viewEnabled;
  Refresh();
}

void RopeCardView::Refresh() {
  SetShown({backRopeRenderer_}, viewEnabled_ && renderMode_ == CardViewRenderMode::Back);
  SetShown({frontRopeRenderer_}, viewEnabled_ && renderMode_ == CardViewRenderMode::Front);
}

void RopeCardView::SetDimming(float alpha) { Dim({backRopeRenderer_, frontRopeRenderer_}, alpha); }

void RopeCardView::TriggerRopeEffect() {
  // Level 2 fires RopeCut1 and every other level RopeCut2, so it matters whether UpdateContent has
  // already stored the new level.
  if (ropeEffectAnimator_) ropeEffectAnimator_->SetTrigger(CurrentRopeLevel == 2 ? "RopeCut1" : "RopeCut2");
}

}  // namespace Quorvel::View
