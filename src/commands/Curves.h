#pragma once

#include "base/Curve.h"
#include "commands/TransformTweens.h"

// Moves along curves, in arcs and along throws.
namespace Quorvel::Commands {

// From where the transform is when the flow begins.
Routine MoveAlongBezier(TransformTarget transform, glm::vec3 controlPoint1, glm::vec3 controlPoint2,
                        glm::vec3 target, float duration, CommandEase ease, bool isLocalSpace = false);
// When the way along the curve begins to fall; 0 when it never does.
float GetBezierTopArcPointTime(const SceneObject& transform, const glm::vec3& controlPoint1,
                               const glm::vec3& controlPoint2, const glm::vec3& target, float duration = 1,
                               CommandEase ease = {}, bool isLocalSpace = false, int precisionSteps = 1000);
// How far apart the directions to two curves' points lie over time, and the greatest of these values.
std::pair<float, Curve> GetBezierPointsAnimationCurve(
    const SceneObject& transform, const glm::vec3& controlPoint1, const glm::vec3& controlPoint2,
    const glm::vec3& inverseControlPoint1, const glm::vec3& inverseControlPoint2, const glm::vec3& target,
    CommandEase ease = {}, bool isLocalSpace = false, int precisionSteps = 10);

// A path that bends the more the longer its way across is. The bend is fixed when the command is made.
CommandDelegate MoveOnCurve(TransformTarget movingObject, const glm::vec3& endPosition, float duration,
                            bool flatEnd = true, CommandEase ease = {}, float curveScaler = 1,
                            bool isLocalSpace = false);
// Across slowly at first, so that the way bends into an arc. z does not change.
CommandDelegate MoveByRewardArc(TransformTarget sceneObject, const glm::vec3& offset, double duration = 0.45,
                                CommandEase ease = {}, bool isLocalSpace = false, bool downVertical = false,
                                CommandEase customHorizontalEase = {}, CommandEase customVerticalEase = {});
CommandDelegate MoveByArcBounce(TransformTarget sceneObject, float timeUp, float timeDown,
                                const glm::vec3& translation);

// A throw upwards with speed v0 under gravity g, both above 0. In reverse it is played backwards in time.
struct ThrowTimes {
  float Total = 0, Rise = 0, Fall = 0;
};
ThrowTimes GetDurationForPhysicsThrow(float startY, float endY, float v0, float g, bool reverse = false);
CommandDelegate PhysicsThrowY(Ref<float> yRef, float startY, float endY, float v0, float g,
                              bool reverse = false);
// Lasts as long as the longer of `duration` (for x and z) and the throw.
CommandDelegate MoveToWithPhysicsThrowY(TransformTarget transform, const glm::vec3& moveValue, float duration,
                                        float v0, float g, bool isLocal = false, bool reverse = false);

}  // namespace Quorvel::Commands
