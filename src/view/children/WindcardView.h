#pragma once

#include "engine/animation/Animator.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/SortingGroup.h"
#include "view/children/FaceParts.h"

namespace Quorvel::View {

struct WindcardViewContent : ChildCardViewContent {
  SpriteRef windcardSprite;
};

// The face of the card that blows the clouds away.
class WindcardView : public PictureCardView<WindcardViewContent> {
  COMPONENT_BODY(WindcardView)
 public:
  bool IsFace() const override { return true; }
  void UpdateContent(const WindcardViewContent& content) override;

  // For the play; both stay on until the card is gone.
  void ActivateWindEffect();
  void ActivateWindZone();

 protected:
  void OnWake() override;  // holds the effect off

 private:
  SpriteRendererRef Picture() const override { return windcardRenderer_; }

  SpriteRendererRef windcardRenderer_;
  Handle<Animator> windcardAnimator_;
  Handle<SortingGroup> sortingOverride_;
  Handle<WindZone> windZone_;
};

}  // namespace Quorvel::View
