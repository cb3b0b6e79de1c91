/*
 * Shows a wildcard's picture and the shine that runs over it. New content and a new render mode
 * both end in RefreshShine, which derives the shine's state from the two.
 */
#include "view/children/WildcardView.h"

namespace Quorvel::View {

COMPONENT(WildcardView, ChildCardView<>,
          FIELDS(wildcardRenderer_, wildcardIdleShineRenderer_, wildcardIdleAnimator_))

void WildcardView::SetAlpha(float alpha) { SetAlphas({wildcardRenderer_}, alpha); }

void WildcardView::ChangeRenderMode(CardViewRenderMode renderMode) {
  SetShown({wildcardRenderer_}, renderMode == CardViewRenderMode::Front);
  // Has to follow SetShown, since it reads whether the picture's renderer is enabled.
  RefreshShine();
}

void WildcardView::UpdateContent(const WildcardViewContent& content) {
  TakeSprite(wildcardRenderer_, content.wildcardSprite);
  TakeSprite(wildcardIdleShineRenderer_, content.wildcardSprite);
  hasParticleAnimation_ = content.hasParticleAnimation;
  RefreshShine();
}

// A card that lies face down must not give itself away.
void WildcardView::RefreshShine() {
  if (!wildcardIdleAnimator_ || !wildcardRenderer_) return;
  wildcardIdleAnimator_->Object().SetActive(wildcardRenderer_->Enabled() && hasParticleAnimation_);
}

}  // namespace Quorvel::View
