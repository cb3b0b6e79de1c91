/*
 * Reads and writes vectors and rotations as JSON numbers. DescribeVector picks the functions for
 * two, three or four floats; rotations use those for three, with Euler angles in between.
 * FromEulerAngles and ToEulerAngles must keep to the same order of axes, or a rotation would
 * change when written and read back.
 */
#include "base/Vectors.h"

#include "base/Records.h"

namespace Quorvel {
namespace {

template <int N>
constexpr CustomAccess vectorAccess{
    [](void* value, const Json& json, Reading& reading) {
      // The value is treated as N floats in a row, which the types described by DescribeVector
      // must be.
      float* parts = static_cast<float*>(value);
      if (IsFloat(json)) {
        std::fill_n(parts, N, static_cast<float>(json.Double()));
        return true;
      }
      // The last ones may be left out (a place has depth 0), but not of four: these are sides.
      const bool fits = json.IsList() && json.Size() <= N && (N < 4 || json.Size() == N) &&
                        std::ranges::all_of(json.Items(), IsFloat);
      // All items are checked before the first is stored, so a refused list leaves the value as it
      // was.
      if (!fits) {
        reading.Refuse(fmt::format("expected {}{} numbers", N < 4 ? "up to " : "", N));
        return false;
      }
      // [5, 6] read into (1, 2, 3) gives (5, 6, 3).
      for (const Json& item : json.Items()) *parts++ = static_cast<float>(item.Double());
      return true;
    },
    [](const void* value, const JsonRules& rules) {
      Json list = Json::MakeList();
      for (int i = 0; i < N; ++i)
        list.Add(WriteValue(ValueTypeOf<float>(), static_cast<const float*>(value) + i, rules));
      return list;
    }};

float Circle(float radians) {
  float degrees = std::fmod(glm::degrees(radians), 360.0f);
  // fmod keeps the sign: -90 stays -90 and becomes 270 here.
  if (degrees < 0) degrees += 360;
  // Noise of the last digits must not turn 0 into 359.9999 or 180 into 179.9999.
  const float whole = std::round(degrees * 8192) / 8192;
  // Rounding can reach 360 itself, for instance from 359.99997, and that has to read 0.
  return whole >= 360 ? 0 : whole;
}

}  // namespace

ValueType DescribeVector(const std::type_info& cpp, int size) {
  ValueType type{
      .Kind = ValueKind::Custom, .Size = static_cast<std::uint16_t>(size * sizeof(float)), .Cpp = &cpp};
  type.Custom = size == 2 ? &vectorAccess<2> : size == 3 ? &vectorAccess<3> : &vectorAccess<4>;
  return type;
}

ValueType ValueTraits<glm::quat>::Describe() {
  static constexpr CustomAccess access{[](void* value, const Json& json, Reading& reading) {
                                         // Starts from zero, so angles left out of a list become 0
                                         // and do not keep their old value as in plain vectors.
                                         glm::vec3 degrees(0);
                                         if (IsFloat(json)) {
                                           // Handled before the vector reader, which would spread
                                           // a single number over all three axes.
                                           degrees.z = static_cast<float>(json.Double());
                                         } else if (!vectorAccess<3>.Read(&degrees, json, reading)) {
                                           return false;
                                         }
                                         *static_cast<glm::quat*>(value) = FromEulerAngles(degrees);
                                         return true;
                                       },
                                       [](const void* value, const JsonRules& rules) {
                                         const glm::vec3 degrees =
                                             ToEulerAngles(*static_cast<const glm::quat*>(value));
                                         return vectorAccess<3>.Write(&degrees, rules);
                                       }};
  ValueType type{.Kind = ValueKind::Custom, .Size = sizeof(glm::quat), .Cpp = &typeid(glm::quat)};
  type.Custom = &access;
  return type;
}

glm::quat FromEulerAngles(const glm::vec3& degrees) {
  // A quaternion holds the cosine and sine of half the angle: 180 degrees about y gives about (0,
  // 0, 1, 0), with w first.
  const glm::vec3 half = glm::radians(degrees) * 0.5f;
  const glm::quat x(std::cos(half.x), std::sin(half.x), 0, 0);
  const glm::quat y(std::cos(half.y), 0, std::sin(half.y), 0);
  const glm::quat z(std::cos(half.z), 0, 0, std::sin(half.z));
  return y * x * z;
}

glm::vec3 ToEulerAngles(const glm::quat& rotation) {
  // Scaled to length 1 first, as otherwise the matrix would not be a pure rotation and asin could
  // get a value beyond 1.
  const glm::mat3 m = glm::mat3_cast(glm::normalize(rotation));  // m[column][row]
  const float sinX = -m[2][1];
  if (std::abs(sinX) > 0.99999f) {  // looking straight up or down: only y + z is determined
    // Within about a quarter of a degree of the pole, z is set to 0 and y takes up the whole
    // remaining turn: (90, 30, 10) comes back as (90, 20, 0).
    return {sinX > 0 ? 90.0f : 270.0f, Circle(std::atan2(-m[0][2], m[0][0])), 0};
  }
  // asin gives -90 to 90 only, so other angles about x return as an equal rotation in different
  // numbers: (180, 0, 0) reads (0, 180, 180).
  return {Circle(std::asin(sinX)), Circle(std::atan2(m[2][0], m[2][2])),
          Circle(std::atan2(m[0][1], m[1][1]))};
}

}  // namespace Quorvel
