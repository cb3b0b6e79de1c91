#pragma once

#include "commands/TransformTweens.h"

// Jiggles: everything comes back to the value it had when the command began to run (ShakeBy and its kin: when
// it was made).
namespace Quorvel::Commands {

// The shake of 27 frames in a fixed rhythm. With limitMin it only swells above the base size.
CommandDelegate ShakeBy(Ref<float> reference, float baseSize, bool limitMin = true);
CommandDelegate ShakeTransform(TransformTarget t, bool limitMin = true);

// Visits random points around the value, 12 a second unless numShakes says otherwise. Amounts of rotations
// are degrees above 0 and up to 180.
CommandDelegate Shake(Ref<glm::vec2> vector, const glm::vec2& amount, int numShakes, double duration);
CommandDelegate Shake(Ref<glm::vec2> vector, const glm::vec2& amount, double duration);
CommandDelegate Shake(Ref<glm::vec2> vector, float amount, double duration);
CommandDelegate Shake(Ref<glm::vec3> vector, const glm::vec3& amount, int numShakes, double duration);
CommandDelegate Shake(Ref<glm::vec3> vector, const glm::vec3& amount, double duration);
CommandDelegate Shake(Ref<glm::vec3> vector, float amount, int numShakes, double duration);
CommandDelegate Shake(Ref<glm::vec3> vector, float amount, double duration);
CommandDelegate Shake(Ref<glm::quat> rotation, float amount, int numShakes, double duration);
CommandDelegate Shake(Ref<glm::quat> rotation, float amount, double duration);

CommandDelegate Oscillate(Ref<float> single, float amount, double duration, CommandEase ease = {});
CommandDelegate Wiggle(Ref<glm::quat> rotation, float amount, double duration,
                       const glm::vec3& axis = {0, 0, 1});
CommandDelegate Wobble(Ref<float> single, float amount, double duration);

// One side wobbles while the other keeps the area. For three components the sides lie along tangent and
// normal.
inline constexpr glm::vec3 SquashNormal{0, 1, 0};
inline constexpr glm::vec3 SquashTangent{0.70710677f, 0, 0.70710677f};
CommandDelegate SquashAndStretch(Ref<glm::vec2> scale, float amplitude, double duration);
CommandDelegate SquashAndStretch(Ref<glm::vec3> scale, float amplitude, double duration,
                                 const glm::vec3& normal = SquashNormal,
                                 const glm::vec3& tangent = SquashTangent);
CommandDelegate ScaleSquashAndStretchTo(Ref<glm::vec3> scale, const glm::vec3& endScale, float amplitude,
                                        double duration, const glm::vec3& normal = SquashNormal,
                                        const glm::vec3& tangent = SquashTangent);
CommandDelegate ScaleSquashAndStretchFrom(Ref<glm::vec3> scale, const glm::vec3& startScale, float amplitude,
                                          double duration, const glm::vec3& normal = SquashNormal,
                                          const glm::vec3& tangent = SquashTangent);

}  // namespace Quorvel::Commands
