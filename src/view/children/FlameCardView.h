#pragma once

#include "view/ChildCardView.h"
#include "view/children/FaceParts.h"

namespace Quorvel::View {

struct FlameCardViewContent : ChildCardViewContent {
  int flameLevel = 0;  // 1 is small, 2 is big
  bool viewEnabled = false;
};

// Flames on a card, on both of its sides.
class FlameCardView : public ChildCardView<FlameCardViewContent> {
  COMPONENT_BODY(FlameCardView)
 public:
  void SetAlpha(float alpha) override;
  void ChangeRenderMode(CardViewRenderMode) override { Refresh(); }
  // Takes the values only: they show with the next SetFlameLevel or ChangeRenderMode.
  void UpdateContent(const FlameCardViewContent& content) override;
  void SetFlameLevel(int flameLevel);

 private:
  void Refresh();

  SpriteRendererRef smallFlameRenderer_, bigFlameRenderer_;
  int flameLevel_ = 0;
};

}  // namespace Quorvel::View
