#include "view/EulerRefs.h"

#include "commands/TargetRef.h"

namespace Quorvel::View {
namespace {

glm::vec3 AnglesOf(const SceneObject& object, bool isLocal) {
  return isLocal ? object.LocalEulerAngles() : object.EulerAngles();
}

}  // namespace

Ref<float> ToEulerRef(SceneObject& object, float glm::vec3::* axis, bool isLocal) {
  return MakeTargetRef<float>(
      Handle<SceneObject>(object), "card",
      [=](SceneObject& turned) { return AnglesOf(turned, isLocal).*axis; },
      [=](SceneObject& turned, float angle) {
        glm::vec3 angles = AnglesOf(turned, isLocal);
        angles.*axis = angle;
        isLocal ? turned.SetLocalEulerAngles(angles) : turned.SetEulerAngles(angles);
      });
}

Ref<float> ToSignedEulerRef(SceneObject& object, float glm::vec3::* axis, bool isLocal) {
  const Ref<float> angle = ToEulerRef(object, axis, isLocal);
  return Ref<float>(
      [=] {
        const float value = angle.Value();
        return value > 180.01f ? value - 360 : value;  // 180 stays, whatever its last digits say
      },
      [=](const float& value) { angle.SetValue(value); });
}

}  // namespace Quorvel::View
