#pragma once

#include "commands/Ref.h"
#include "engine/scene/SceneObject.h"

namespace Quorvel::View {

// One of an object's Euler angles, in degrees: read as 0 to below 360.
Ref<float> ToEulerRef(SceneObject& object, float glm::vec3::* axis, bool isLocal = true);
// The same, read as -180 to 180: what leans a little to the left is not almost a full turn away.
Ref<float> ToSignedEulerRef(SceneObject& object, float glm::vec3::* axis, bool isLocal = true);

}  // namespace Quorvel::View
