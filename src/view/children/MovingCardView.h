#pragma once

#include "engine/render/SortingGroup.h"
#include "view/ChildCardView.h"
#include "view/children/FaceParts.h"

namespace Quorvel::View {

struct MovingCardViewContent : ChildCardViewContent {
  SpriteRef cardSprite;
};

// The mark of a card that changes its place after each play.
class MovingCardView : public ChildCardView<MovingCardViewContent> {
  COMPONENT_BODY(MovingCardView)
 public:
  void SetAlpha(float alpha) override { SetAlphas({movingCardRenderer_}, alpha); }
  void ChangeRenderMode(CardViewRenderMode renderMode) override {
    SetShown({movingCardRenderer_}, renderMode == CardViewRenderMode::Front);
  }
  void UpdateContent(const MovingCardViewContent& content) override {
    TakeSprite(movingCardRenderer_, content.cardSprite);
  }

 private:
  SpriteRendererRef movingCardRenderer_;
  Handle<SortingGroup> sortingGroup_;
};

}  // namespace Quorvel::View
