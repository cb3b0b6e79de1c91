#pragma once

#include "engine/animation/Animator.h"
#include "view/children/FaceParts.h"

namespace Quorvel::View {

struct DefreezeCardViewContent : ChildCardViewContent {
  SpriteRef frontSprite;
};

// A card with a hammer that breaks ice.
class DefreezeCardView : public PictureCardView<DefreezeCardViewContent> {
  COMPONENT_BODY(DefreezeCardView)
 public:
  void UpdateContent(const DefreezeCardViewContent& content) override {
    TakeSprite(defreezeRenderer_, content.frontSprite);
  }

  void ShowUsedUp() { TakeSprite(defreezeRenderer_, usedUpSprite_); }  // its last hammer has left it
  // Takes the hammer out of the card; it sleeps where the card lies, and the caller owns it. When it wakes,
  // it has 49 frames to fly and hits in frame 73. None when it was destroyed.
  Handle<SceneObject> GetHammer();

 private:
  SpriteRendererRef Picture() const override { return defreezeRenderer_; }

  SpriteRendererRef defreezeRenderer_;
  SpriteRef usedUpSprite_;
  Handle<Animator> hammerAnimator_;
};

}  // namespace Quorvel::View
