/*
 * Wraps the position, rotation, Euler angles and local scale of a scene object as references that
 * tweens read and write. Whole values come from MakeTargetRef, which refuses an empty handle at
 * once and copes with an object destroyed later. Single components sit on top of such a reference
 * through MakePartRef, so writing one reads the whole vector, changes one part and sets it again.
 */
#include "commands/TransformRefs.h"

namespace Quorvel {

// The lambdas capture isLocalSpace by value, so the space is fixed when the reference is made, and
// reads and writes agree on it.
Ref<glm::vec3> ToPositionRef(TransformTarget transform, bool isLocalSpace) {
  return MakeTargetRef<glm::vec3>(
      transform, "transform",
      [=](SceneObject& object) { return isLocalSpace ? object.LocalPosition() : object.Position(); },
      [=](SceneObject& object, const glm::vec3& value) {
        isLocalSpace ? object.SetLocalPosition(value) : object.SetPosition(value);
      });
}
Ref<float> ToPositionXRef(TransformTarget transform, bool isLocalSpace) {
  return MakePartRef(ToPositionRef(transform, isLocalSpace), &glm::vec3::x);
}
Ref<float> ToPositionYRef(TransformTarget transform, bool isLocalSpace) {
  return MakePartRef(ToPositionRef(transform, isLocalSpace), &glm::vec3::y);
}
Ref<float> ToPositionZRef(TransformTarget transform, bool isLocalSpace) {
  return MakePartRef(ToPositionRef(transform, isLocalSpace), &glm::vec3::z);
}

Ref<glm::quat> ToRotationRef(TransformTarget transform, bool isLocalSpace) {
  return MakeTargetRef<glm::quat>(
      transform, "transform",
      [=](SceneObject& object) { return isLocalSpace ? object.LocalRotation() : object.Rotation(); },
      [=](SceneObject& object, const glm::quat& value) {
        isLocalSpace ? object.SetLocalRotation(value) : object.SetRotation(value);
      });
}

// Setting one angle also sets the other two again, to what the object reports for them at that
// moment.
Ref<float> ToEulerRef(TransformTarget transform, float glm::vec3::* axis, bool isLocalSpace) {
  const Ref<glm::vec3> angles = MakeTargetRef<glm::vec3>(
      transform, "transform",
      [=](SceneObject& object) { return isLocalSpace ? object.LocalEulerAngles() : object.EulerAngles(); },
      [=](SceneObject& object, const glm::vec3& value) {
        isLocalSpace ? object.SetLocalEulerAngles(value) : object.SetEulerAngles(value);
      });
  return MakePartRef(angles, axis);
}
// Only reading is shifted: 350 reads as -10 and 180.02 as -179.98, while 180.005 is left as it is.
// Writes pass through unchanged, so -10 reaches the object as -10.
Ref<float> ToSignedEulerRef(TransformTarget transform, float glm::vec3::* axis, bool isLocalSpace) {
  const Ref<float> angle = ToEulerRef(transform, axis, isLocalSpace);
  return Ref<float>(
      [=] {
        const float value = angle.Value();
        return value > 180.01f ? value - 360 : value;  // 180 stays, whatever its last digits say
      },
      [=](const float& value) { angle.SetValue(value); });
}

Ref<glm::vec3> ToScaleRef(TransformTarget transform) {
  return MakeTargetRef<glm::vec3>(
      transform, "transform", [](SceneObject& object) { return object.LocalScale(); },
      [](SceneObject& object, const glm::vec3& value) { object.SetLocalScale(value); });
}
Ref<float> ToScaleXRef(TransformTarget transform) {
  return MakePartRef(ToScaleRef(transform), &glm::vec3::x);
}
Ref<float> ToScaleYRef(TransformTarget transform) {
  return MakePartRef(ToScaleRef(transform), &glm::vec3::y);
}
Ref<float> ToScaleZRef(TransformTarget transform) {
  return MakePartRef(ToScaleRef(transform), &glm::vec3::z);
}

}  // namespace Quorvel
