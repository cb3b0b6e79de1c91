#pragma once

#include "engine/animation/Animator.h"
#include "view/children/FaceParts.h"

namespace Quorvel::View {

struct GoldCardViewContent : ChildCardViewContent {};

// A card that turns into coins.
class GoldCardView : public PictureCardView<GoldCardViewContent> {
  COMPONENT_BODY(GoldCardView)
 public:
  void UpdateContent(const GoldCardViewContent&) override {}

  void ShowCard();              // the coins leave after 37 frames
  void DetachParticleSystem();  // coins and sparkles outlive the card and end by themselves

 private:
  SpriteRendererRef Picture() const override { return goldCardRenderer_; }

  SpriteRendererRef goldCardRenderer_;
  Handle<Animator> goldCardAnimator_;
  Handle<SceneObject> goldParticleSystemTransform_, coinEffectParticleSystemTransform_,
      sparklesParticleSystemTransform_;
};

}  // namespace Quorvel::View
