#pragma once

#include "view/ChildCardView.h"
#include "view/children/FaceParts.h"

namespace Quorvel::View {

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
