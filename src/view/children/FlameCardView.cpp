#include "view/children/FlameCardView.h"

namespace Quorvel::View {

COMPONENT(FlameCardView, ChildCardView<>, FIELDS(smallFlameRenderer_, bigFlameRenderer_))

void FlameCardView::SetAlpha(float alpha) {
  SetAlphaBelow(smallFlameRenderer_, alpha);
  SetAlphaBelow(bigFlameRenderer_, alpha);
}

void FlameCardView::UpdateContent(const FlameCardViewContent& content) { flameLevel_ = content.flameLevel; }

void FlameCardView::SetFlameLevel(int flameLevel) {
  flameLevel_ = flameLevel;
  Refresh();
}

void FlameCardView::Refresh() {
  if (smallFlameRenderer_) smallFlameRenderer_->Object().SetActive(flameLevel_ == 1);
  if (bigFlameRenderer_) bigFlameRenderer_->Object().SetActive(flameLevel_ == 2);
}

}  // namespace Quorvel::View
