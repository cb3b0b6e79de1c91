#include "view/children/BombCardView.h"

#include "view/EffectsRoot.h"

namespace Quorvel::View {

COMPONENT(BombCardView, ChildCardView<>, FIELDS(bombCardRenderer_, bombCardAnimationGO_))

Handle<SceneObject> BombCardView::ShowCard() {
  if (bombCardAnimationGO_) {
    DetachEffect(*bombCardAnimationGO_);
    bombCardAnimationGO_->SetActive(true);
  }
  SetAlpha(0);
  return bombCardAnimationGO_;
}

}  // namespace Quorvel::View
