#pragma once

#include "view/children/FaceParts.h"

namespace Quorvel::View {

struct PlainCardViewContent : ChildCardViewContent {
  SpriteRef frontSprite;
};

// A face that is one picture: locks, keys and the hammer that frees a whole group.
class PlainCardView : public PictureCardView<PlainCardViewContent> {
  COMPONENT_BODY(PlainCardView)
 public:
  void UpdateContent(const PlainCardViewContent& content) override {
    TakeSprite(frontRenderer_, content.frontSprite);
  }

 private:
  SpriteRendererRef Picture() const override { return frontRenderer_; }

  SpriteRendererRef frontRenderer_;
};

}  // namespace Quorvel::View
