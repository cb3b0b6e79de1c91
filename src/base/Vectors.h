#pragma once

#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>

#include "base/Types.h"

// Vectors stand in documents as lists of numbers: [0, -120]. A single number fills all places, and missing
// last places keep their value.
namespace Quorvel {

ValueType DescribeVector(const std::type_info& type, int size);

template <int N>
struct ValueTraits<glm::vec<N, float, glm::defaultp>> {
  static ValueType Describe() { return DescribeVector(typeid(glm::vec<N, float, glm::defaultp>), N); }
};

// Turns stand in documents as Euler angles in degrees: [0, 180, 0], or one number for a turn in the plane.
template <>
struct ValueTraits<glm::quat> {
  static ValueType Describe();
};

// Degrees, turned about z first, then x, then y; read back as 0 to below 360. A half turn about y reads (0,
// 180, 0).
glm::quat FromEulerAngles(const glm::vec3& degrees);
glm::vec3 ToEulerAngles(const glm::quat& rotation);

}  // namespace Quorvel
