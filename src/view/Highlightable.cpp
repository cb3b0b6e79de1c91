#include "view/Highlightable.h"

#include "core/Assert.h"

namespace Quorvel::View {

void HighlightableSpriteRenderer::OnWake() {
  Assert::IsNotNull(spriteRenderer_, "spriteRenderer");
  if (spriteRenderer_) spriteRenderer_->SetEnabled(false);
}

COMPONENT(Highlightable, Component, FIELDS(baseTransform_, pointerAnchor_))
COMPONENT(HighlightableSpriteRenderer, Highlightable, FIELDS(spriteRenderer_))

}  // namespace Quorvel::View
