#include "commands/Curves.h"

#include "core/extension/Extensions.h"

namespace Quorvel {
namespace {

glm::vec3 PositionOf(const SceneObject& transform, bool isLocalSpace) {
  return isLocalSpace ? transform.LocalPosition() : transform.Position();
}

CommandEase OrLinear(CommandEase ease) { return ease ? std::move(ease) : Ease::Linear(); }

glm::vec3 TurnedAboutZ(const glm::vec3& vector, float degrees) {
  const float angle = glm::radians(degrees);
  return {vector.x * std::cos(angle) - vector.y * std::sin(angle),
          vector.x * std::sin(angle) + vector.y * std::cos(angle), vector.z};
}

}  // namespace

Routine Commands::MoveAlongBezier(TransformTarget transform, glm::vec3 controlPoint1, glm::vec3 controlPoint2,
                                  glm::vec3 target, float duration, CommandEase ease, bool isLocalSpace) {
  const Ref<glm::vec3> position = ToPositionRef(transform, isLocalSpace);
  const glm::vec3 start = position.Value();
  co_yield Duration(
      [=](double t) {
        position.SetValue(
            Extension::Bezier4(start, controlPoint1, controlPoint2, target, static_cast<float>(t)));
      },
      duration, std::move(ease));
}

float Commands::GetBezierTopArcPointTime(const SceneObject& transform, const glm::vec3& controlPoint1,
                                         const glm::vec3& controlPoint2, const glm::vec3& target,
                                         float duration, CommandEase ease, bool isLocalSpace,
                                         int precisionSteps) {
  const glm::vec3 start = PositionOf(transform, isLocalSpace);
  ease = OrLinear(std::move(ease));
  float previousHeight = start.y;
  for (int i = 0; i <= precisionSteps; ++i) {
    const auto t = static_cast<float>(ease(static_cast<float>(i) / static_cast<float>(precisionSteps)));
    const float height = Extension::Bezier4(start, controlPoint1, controlPoint2, target, t).y;
    if (height < previousHeight) return t * duration;
    previousHeight = height;
  }
  return 0;
}

std::pair<float, Curve> Commands::GetBezierPointsAnimationCurve(
    const SceneObject& transform, const glm::vec3& controlPoint1, const glm::vec3& controlPoint2,
    const glm::vec3& inverseControlPoint1, const glm::vec3& inverseControlPoint2, const glm::vec3& target,
    CommandEase ease, bool isLocalSpace, int precisionSteps) {
  const glm::vec3 start = PositionOf(transform, isLocalSpace);
  ease = OrLinear(std::move(ease));
  std::pair<float, Curve> result;
  for (int i = 0; i <= precisionSteps; ++i) {
    const auto t = static_cast<float>(ease(static_cast<float>(i) / static_cast<float>(precisionSteps)));
    const glm::vec3 apart =
        Extension::Normalized(Extension::Bezier4(start, controlPoint1, controlPoint2, target, t)) -
        Extension::Normalized(
            Extension::Bezier4(start, inverseControlPoint1, inverseControlPoint2, target, t));
    const float distance = glm::dot(apart, apart);
    result.second.Add({t, distance});
    result.first = std::max(result.first, distance);
  }
  return result;
}

CommandDelegate Commands::MoveOnCurve(TransformTarget movingObject, const glm::vec3& endPosition,
                                      float duration, bool flatEnd, CommandEase ease, float curveScaler,
                                      bool isLocalSpace) {
  if (!movingObject) throw ArgumentNullError("movingObject");
  const glm::vec3 start = movingObject->Position();
  const glm::vec3 half((endPosition.x - start.x) / 2, (endPosition.y - start.y) / 2, 0);
  const float bend = (half.x >= 0 ? 1.0f : -1.0f) * std::max(std::abs(half.x), 1.0f) * curveScaler;
  const glm::vec3 first = start + TurnedAboutZ(half, 20 * bend) * 0.66f;
  glm::vec3 second = flatEnd ? glm::vec3(endPosition.x - bend, endPosition.y, 0)
                             : endPosition - TurnedAboutZ(half, -20 * bend) * 0.66f;
  second.z = start.z;
  return Coroutine([=, ease = OrLinear(std::move(ease))] {
    return MoveAlongBezier(movingObject, first, second, endPosition, duration, ease, isLocalSpace);
  });
}

CommandDelegate Commands::MoveByRewardArc(TransformTarget sceneObject, const glm::vec3& offset,
                                          double duration, CommandEase ease, bool isLocalSpace,
                                          bool downVertical, CommandEase customHorizontalEase,
                                          CommandEase customVerticalEase) {
  ease = OrLinear(std::move(ease));
  const CommandEase horizontal =
      customHorizontalEase ? customHorizontalEase : Ease::ChainComposite({Ease::InCubic(), ease});
  CommandEase vertical = customVerticalEase ? customVerticalEase : ease;
  if (downVertical) vertical = Ease::OutEase(vertical);
  return Parallel(MoveBy(sceneObject, {offset.x, 0, 0}, duration, horizontal, isLocalSpace),
                  MoveBy(sceneObject, {0, offset.y, 0}, duration, vertical, isLocalSpace));
}

CommandDelegate Commands::MoveByArcBounce(TransformTarget sceneObject, float timeUp, float timeDown,
                                          const glm::vec3& translation) {
  return Sequence(MoveBy(sceneObject, translation, timeUp, Ease::OutCubic(), true),
                  MoveBy(sceneObject, -translation, timeDown, Ease::OutBounce(), true));
}

Commands::ThrowTimes Commands::GetDurationForPhysicsThrow(float startY, float endY, float v0, float g,
                                                          bool reverse) {
  const float rise = v0 / g;
  const float height = v0 * v0 / (2 * g) + (reverse ? endY - startY : startY - endY);
  const float fall = std::sqrt(2 * std::abs(height) / g);
  return {rise + fall, rise, fall};
}

CommandDelegate Commands::PhysicsThrowY(Ref<float> yRef, float startY, float endY, float v0, float g,
                                        bool reverse) {
  const float from = reverse ? endY : startY, to = reverse ? startY : endY;
  const float total = GetDurationForPhysicsThrow(from, to, v0, g).Total;
  return Duration(
      [=](double t) {
        const float passed = total * static_cast<float>(t), at = reverse ? total - passed : passed;
        yRef.SetValue(from + v0 * at - 0.5f * g * at * at);
      },
      total);
}

CommandDelegate Commands::MoveToWithPhysicsThrowY(TransformTarget transform, const glm::vec3& moveValue,
                                                  float duration, float v0, float g, bool isLocal,
                                                  bool reverse) {
  const Ref<float> y = ToPositionYRef(transform, isLocal);
  return Parallel(ChangeTo(ToPositionXRef(transform, isLocal), moveValue.x, duration),
                  PhysicsThrowY(y, y.Value(), moveValue.y, v0, g, reverse),
                  ChangeTo(ToPositionZRef(transform, isLocal), moveValue.z, duration));
}

}  // namespace Quorvel
