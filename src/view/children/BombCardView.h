#pragma once

#include "view/children/FaceParts.h"

namespace Quorvel::View {

struct BombCardViewContent : ChildCardViewContent {};

class BombCardView : public PictureCardView<BombCardViewContent> {
  COMPONENT_BODY(BombCardView)
 public:
  void UpdateContent(const BombCardViewContent&) override {}

  // The bomb leaves the card, explodes in frame 115 and cleans up after itself.
  Handle<SceneObject> ShowCard();

 private:
  SpriteRendererRef Picture() const override { return bombCardRenderer_; }

  SpriteRendererRef bombCardRenderer_;
  Handle<SceneObject> bombCardAnimationGO_;
};

}  // namespace Quorvel::View
