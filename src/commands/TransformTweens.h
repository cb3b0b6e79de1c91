#pragma once

#include "commands/TransformRefs.h"
#include "commands/ValueTweens.h"

// Moves, turns and scales over time. World space unless isLocalSpace; scales are local. None as target is
// refused at once.
namespace Quorvel {

enum class RotationType { Left, Right, Shortest };

// Normalised mix of two rotations. t is not clamped and no operand changes its sign, so that a turn by +180
// degrees and one by -180 go opposite ways, as cards need it.
glm::quat MixRotations(const glm::quat& from, const glm::quat& to, double t);

namespace Commands {

CommandDelegate MoveTo(TransformTarget transform, const glm::vec3& endPosition, double duration,
                       CommandEase ease = {}, bool isLocalSpace = false);
CommandDelegate MoveTo(TransformTarget transform, Ref<glm::vec3> target, double duration,
                       CommandEase ease = {}, bool isLocalSpace = false);
CommandDelegate MoveBy(TransformTarget transform, const glm::vec3& offset, double duration,
                       CommandEase ease = {}, bool isLocalSpace = false);
CommandDelegate MoveFrom(TransformTarget transform, const glm::vec3& startPosition, double duration,
                         CommandEase ease = {}, bool isLocalSpace = false);
// x and y each with an ease of their own; z stays.
CommandDelegate MoveToSeparateEase(TransformTarget sceneObject, const glm::vec3& endPosition, double duration,
                                   CommandEase easeX = {}, CommandEase easeY = {});
CommandDelegate MoveToSeparateEaseLocal(TransformTarget sceneObject, const glm::vec3& endPosition,
                                        double duration, CommandEase easeX = {}, CommandEase easeY = {});

CommandDelegate RotateTo(TransformTarget transform, const glm::quat& endRotation, double duration,
                         CommandEase ease = {}, bool isLocalSpace = false);
CommandDelegate RotateBy(TransformTarget transform, const glm::quat& endRotation, double duration,
                         CommandEase ease = {}, bool isLocalSpace = false);
CommandDelegate RotateFrom(TransformTarget transform, const glm::quat& startRotation, double duration,
                           CommandEase ease = {}, bool isLocalSpace = false);
CommandDelegate RotateTo(Ref<glm::quat> rotation, const glm::quat& endRotation, double duration,
                         CommandEase ease = {});
CommandDelegate RotateFrom(Ref<glm::quat> rotation, const glm::quat& startRotation, double duration,
                           CommandEase ease = {});
CommandDelegate RotateBy(Ref<glm::quat> rotation, const glm::quat& offsetRotation, double duration,
                         CommandEase ease = {});
// An angle in degrees; it never overshoots and does not wrap: from 350 to 10 the shortest way ends at 370.
CommandDelegate RotateTo(Ref<float> rotation, float endRotation, double duration, CommandEase ease = {},
                         RotationType type = RotationType::Shortest);

CommandDelegate ScaleTo(TransformTarget transform, float endScale, double duration, CommandEase ease = {});
CommandDelegate ScaleTo(TransformTarget transform, const glm::vec3& endScale, double duration,
                        CommandEase ease = {});
CommandDelegate ScaleFrom(TransformTarget transform, float startScale, double duration,
                          CommandEase ease = {});
CommandDelegate ScaleFrom(TransformTarget transform, const glm::vec3& startScale, double duration,
                          CommandEase ease = {});
CommandDelegate ScaleBy(TransformTarget transform, float scaleFactor, double duration, CommandEase ease = {});
CommandDelegate ScaleBy(TransformTarget transform, const glm::vec3& scaleFactor, double duration,
                        CommandEase ease = {});

// value * factor / lastFactor for each component; one that was scaled to 0 stays there.
template <Tweenable T>
T Rescaled(T value, const T& factor, const T& lastFactor) {
  if constexpr (std::is_floating_point_v<T>) {
    return lastFactor == 0 ? value : value * factor / lastFactor;
  } else {
    for (int i = 0; i < T::length(); ++i) {
      if (lastFactor[i] != 0) value[i] = value[i] * factor[i] / lastFactor[i];
    }
    return value;
  }
}

// Multiplies in each tick the value it finds by the growth of the factor, so that other changes survive.
template <Tweenable T>
CommandDelegate ScaleBy(Ref<T> scale, std::type_identity_t<T> scaleFactor, double duration,
                        CommandEase ease = {}) {
  const T one = T{} + ProgressOf<T>(1);
  auto lastFactor = std::make_shared<T>(one);
  return Sequence(Do([=] { *lastFactor = one; }),
                  Duration(
                      [=](double t) {
                        const T factor = one + (scaleFactor - one) * static_cast<ProgressOf<T>>(t);
                        scale.SetValue(Rescaled(scale.Value(), factor, *lastFactor));
                        *lastFactor = factor;
                      },
                      duration, std::move(ease)));
}
// Up by `amount` (a share for vectors, a plain number for a float) and back to where it was.
CommandDelegate PulsateScale(Ref<glm::vec3> scale, float amount, double duration);
CommandDelegate PulsateScale(Ref<float> scale, float amount, double duration);

// Grows an object in from nothing, or shrinks it away; it stays active either way.
CommandDelegate SwitchState(TransformTarget go, bool dissolve = false, float appearTime = 0.4f,
                            float dissolveTime = 0.2f, float scale = 1, CommandEase ease = {});
Routine PlayScaleHighlight(TransformTarget transform, float time = 0.3f, float scale = 1);

}  // namespace Commands
}  // namespace Quorvel
