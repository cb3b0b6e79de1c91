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

struct PlainCardViewContent : ChildCardViewContent {
  SpriteRef frontSprite;
};

// A face that is one picture: locks, keys and the hammer that frees a whole group.
class PlainCardView : public ChildCardView<PlainCardViewContent> {
  COMPONENT_BODY(PlainCardView)
 public:
  void SetAlpha(float alpha) override { SetAlphas({frontRenderer_}, alpha); }
  void ChangeRenderMode(CardViewRenderMode renderMode) override {
    SetShown({frontRenderer_}, renderMode == CardViewRenderMode::Front);
  }
  void UpdateContent(const PlainCardViewContent& content) override {
    TakeSprite(frontRenderer_, content.frontSprite);
  }

 private:
  SpriteRendererRef frontRenderer_;
};

}  // namespace Quorvel::View
