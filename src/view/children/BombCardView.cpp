#include "view/children/BombCardView.h"

#include "view/EffectsRoot.h"

namespace Quorvel::View {

COMPONENT(BombCardView, ChildCardView<>, FIELDS(bombCardRenderer_, bombCardAnimationGO_))

void BombCardView::ShowCard() {
  if (bombCardAnimationGO_) {
    DetachEffect(*bombCardAnimationGO_);
    bombCardAnimationGO_->SetActive(true);
  }
  SetAlpha(0);
}

}  // namespace Quorvel::View
