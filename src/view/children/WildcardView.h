#pragma once

#include "engine/animation/Animator.h"
#include "view/ChildCardView.h"
#include "view/children/FaceParts.h"

namespace Quorvel::View {

struct WildcardViewContent : ChildCardViewContent {
  SpriteRef wildcardSprite;
  bool hasParticleAnimation = false;  // a shine runs over the face now and then
};

// The face of a card that matches everything, a colour or a suit.
class WildcardView : public ChildCardView<WildcardViewContent> {
  COMPONENT_BODY(WildcardView)
 public:
  void SetAlpha(float alpha) override;
  void ChangeRenderMode(CardViewRenderMode renderMode) override;
  bool IsFace() const override { return true; }
  void UpdateContent(const WildcardViewContent& content) override;

  const SpriteRendererRef& WildcardRenderer() const { return wildcardRenderer_; }

 private:
  void RefreshShine();
  SpriteRendererRef wildcardRenderer_, wildcardIdleShineRenderer_;
  Handle<Animator> wildcardIdleAnimator_;
  bool hasParticleAnimation_ = false;
};

}  // namespace Quorvel::View
