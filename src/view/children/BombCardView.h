#pragma once

#include "view/ChildCardView.h"
#include "view/children/FaceParts.h"

namespace Quorvel::View {

struct BombCardViewContent : ChildCardViewContent {};

class BombCardView : public ChildCardView<BombCardViewContent> {
  COMPONENT_BODY(BombCardView)
 public:
  void SetAlpha(float alpha) override { SetAlphas({bombCardRenderer_}, alpha); }
  void ChangeRenderMode(CardViewRenderMode renderMode) override {
    SetShown({bombCardRenderer_}, renderMode == CardViewRenderMode::Front);
  }
  void UpdateContent(const BombCardViewContent&) override {}

  // The bomb leaves the card, explodes in frame 115 and cleans up after itself.
  Handle<SceneObject> ShowCard();

 private:
  SpriteRendererRef bombCardRenderer_;
  Handle<SceneObject> bombCardAnimationGO_;
};

}  // namespace Quorvel::View
