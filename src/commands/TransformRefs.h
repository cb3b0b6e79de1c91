#pragma once

#include "commands/TargetRef.h"
#include "engine/scene/SceneObject.h"

namespace Quorvel {

// What transform commands take: a scene object, a pointer or a handle to one. None is refused when they are
// made.
using TransformTarget = Handle<SceneObject>;

Ref<glm::vec3> ToPositionRef(TransformTarget transform, bool isLocalSpace);
Ref<float> ToPositionXRef(TransformTarget transform, bool isLocalSpace);
Ref<float> ToPositionYRef(TransformTarget transform, bool isLocalSpace);
Ref<float> ToPositionZRef(TransformTarget transform, bool isLocalSpace);
Ref<glm::quat> ToRotationRef(TransformTarget transform, bool isLocalSpace);
// One of the Euler angles, in degrees: read as 0 to below 360.
Ref<float> ToEulerRef(TransformTarget transform, float glm::vec3::* axis, bool isLocalSpace = true);
// The same, read as -180 to 180: what leans a little to the left is not almost a full turn away.
Ref<float> ToSignedEulerRef(TransformTarget transform, float glm::vec3::* axis, bool isLocalSpace = true);
Ref<glm::vec3> ToScaleRef(TransformTarget transform);  // the local scale
Ref<float> ToScaleXRef(TransformTarget transform);
Ref<float> ToScaleYRef(TransformTarget transform);
Ref<float> ToScaleZRef(TransformTarget transform);

}  // namespace Quorvel
