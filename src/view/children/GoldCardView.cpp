#include "view/children/GoldCardView.h"

#include "view/EffectsRoot.h"

namespace Quorvel::View {

COMPONENT(GoldCardView, ChildCardView<>,
          FIELDS(goldCardRenderer_, goldCardAnimator_, goldParticleSystemTransform_,
                 coinEffectParticleSystemTransform_, sparklesParticleSystemTransform_))

void GoldCardView::ShowCard() {
  if (goldParticleSystemTransform_) goldParticleSystemTransform_->SetRotation(glm::identity<glm::quat>());
  if (goldCardAnimator_) goldCardAnimator_->SetTrigger("Fire");
}

void GoldCardView::DetachParticleSystem() {
  for (const Handle<SceneObject>& particles :
       {coinEffectParticleSystemTransform_, sparklesParticleSystemTransform_}) {
    // Those that have not begun go with their card.
    if (particles && particles->ActiveSelf()) DetachEffect(*particles);
  }
}

}  // namespace Quorvel::View
