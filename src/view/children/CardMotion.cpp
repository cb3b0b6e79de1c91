#include "view/children/CardMotion.h"

#include "commands/Commands.h"

namespace Quorvel::View {

Ref<float> LocalTurnOf(SceneObject& card) {
  return MakeTargetRef<float>(
      Handle<SceneObject>(card), "card",
      [](SceneObject& object) {
        const float angle = object.LocalEulerAngles().z;
        return angle > 180.01f ? angle - 360 : angle;
      },
      [](SceneObject& object, float angle) {
        glm::vec3 angles = object.LocalEulerAngles();
        angles.z = angle;
        object.SetLocalEulerAngles(angles);
      });
}

CommandDelegate SwellTo(SceneObject& card, double delay, double duration, float scale, double amplitude,
                        double period) {
  return Commands::Delayed(
      delay, Commands::ScaleTo(card, scale, duration, Ease::OutEase(Ease::Elastic(amplitude, period))));
}

}  // namespace Quorvel::View
