#include "view/Highlightable.h"

namespace Quorvel::View {

void HighlightableSpriteRenderer::OnWake() {
  if (spriteRenderer_) spriteRenderer_->SetEnabled(false);
}

COMPONENT(Highlightable, Component, FIELDS(baseTransform_, pointerAnchor_))
COMPONENT(HighlightableSpriteRenderer, Highlightable, FIELDS(spriteRenderer_))

}  // namespace Quorvel::View
