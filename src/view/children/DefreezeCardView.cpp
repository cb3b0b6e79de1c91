#include "view/children/DefreezeCardView.h"

#include "view/EffectsRoot.h"

namespace Quorvel::View {

COMPONENT(DefreezeCardView, ChildCardView<>, FIELDS(defreezeRenderer_, usedUpSprite_, hammerAnimator_))

Handle<SceneObject> DefreezeCardView::GetHammer() {
  if (!hammerAnimator_) return nullptr;
  SceneObject& hammer = hammerAnimator_->Object();
  DetachEffect(hammer);
  const glm::vec3 own = Object().Position();
  hammer.SetPosition({own.x, own.y, std::abs(hammer.Position().z)});
  const glm::vec3 angles = hammer.LocalEulerAngles();
  hammer.SetLocalEulerAngles({angles.x, 0, angles.z});
  return hammer;
}

}  // namespace Quorvel::View
