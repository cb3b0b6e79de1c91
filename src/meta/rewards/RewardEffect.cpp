#include "meta/rewards/RewardEffect.h"

#include "commands/ColorTweens.h"
#include "commands/Curves.h"
#include "commands/ObjectRefs.h"
#include "commands/TransformTweens.h"
#include "core/Assert.h"

namespace Quorvel {

COMPONENT(RewardEffect, Component,
          FIELDS(rewardSpriteRenderer_, glowSpriteRenderer_, (impactParticleSystem_, MayBeUnbound), duration_,
                 curveScalers_, scaleRange_, alphaRange_))

namespace {

glm::vec3 OffsetOf(int index, int count) {
  constexpr float offset = RewardEffect::spawnOffset;
  constexpr std::array sides{glm::vec3(offset, 0, 0), glm::vec3(-offset, 0, 0), glm::vec3(0, offset, 0)};
  if (count < 1 || count > 3 || index < 0 || index >= count) return glm::vec3(0);
  return count == 1 ? sides[2] : sides[static_cast<std::size_t>(index)];
}

glm::vec3 Turned(const glm::vec3& direction, float degrees) {
  return glm::angleAxis(glm::radians(degrees), glm::vec3(0, 0, 1)) * direction;
}

glm::vec3 BezierPoint(const std::array<glm::vec3, 4>& points, float t) {
  const float u = 1 - t;
  return u * u * u * points[0] + 3 * u * u * t * points[1] + 3 * u * t * t * points[2] +
         t * t * t * points[3];
}

}  // namespace

void RewardEffect::OnWake() { Assert::IsTrue(!curveScalers_.empty(), "curveScalers.Length > 0"); }

void RewardEffect::Set(const SpriteRef& reward, const SpriteRef& glow, int index, int particlesCount) {
  rewardSpriteRenderer_->SetSprite(reward);
  if (glow) glowSpriteRenderer_->SetSprite(glow);
  if (index >= 0 && index < std::ssize(curveScalers_))
    curveScaler_ = curveScalers_[static_cast<std::size_t>(index)];
  spawnPosOffset_ = OffsetOf(index, particlesCount);
  Object().SetActive(true);
  defaultScale_ = Object().LocalScale();
}

CommandDelegate RewardEffect::ShowSpawnEffect() {
  const float now = Object().LocalEulerAngles().z;
  const float turn = now > 180 ? 360 - now : -now;
  return Commands::Parallel(
      Commands::MoveTo(Object(), Object().LocalPosition() + spawnPosOffset_, 1.0 / 6, Ease::OutQuad()),
      Commands::RotateBy(Object(), glm::angleAxis(glm::radians(turn), glm::vec3(0, 0, 1)), 1.0 / 6,
                         Ease::OutQuad(), true));
}

CommandDelegate RewardEffect::ShowTransitionEffect(const glm::vec3& endPosition, bool flatEnd,
                                                   CommandEase ease, bool isLocalSpace) {
  using namespace Commands;
  const glm::vec3 start = Object().Position(), end(endPosition.x, endPosition.y, start.z);
  const glm::vec3 movement = (end - start) / 2.0f;
  const float side = movement.x < 0 ? -1.0f : 1.0f;
  const float bend = side * std::max(std::abs(movement.x), 1.0f) * curveScaler_;
  const auto first = [&](float a) { return start + curveFactor * Turned(movement, a * angleFactor); };
  const auto second = [&](float a) {
    return flatEnd ? end - glm::vec3(a, 0, 0) : end - curveFactor * Turned(movement, -a * angleFactor);
  };
  const auto [maxDistance, bulge] = GetBezierPointsAnimationCurve(
      Object(), first(bend), second(bend), first(-bend), second(-bend), endPosition, ease);
  const std::array path{start, first(bend), second(bend), end};
  const auto fly = WhileAlive(*this, [this, path, isLocalSpace, maxDistance, bulge](double t) {
    const auto time = static_cast<float>(t);
    const glm::vec3 place = BezierPoint(path, time);
    isLocalSpace ? Object().SetLocalPosition(place) : Object().SetPosition(place);
    // A path that coincides with its mirror doesn't bulge anywhere.
    const float share = maxDistance > 0 ? bulge.Evaluate(time) / maxDistance : 0;
    const float level = std::clamp(std::nearbyint(share * 100) / 100, 0.0f, 1.0f);
    Object().SetLocalScale(defaultScale_ * glm::mix(scaleRange_.x, scaleRange_.y, level));
    glowSpriteRenderer_->SetAlpha(glm::mix(alphaRange_.x, alphaRange_.y, level));
  });
  const Handle<SceneObject> impact = impactParticleSystem_;
  return Sequence(Duration(fly, duration_, ease), Do([glow = glowSpriteRenderer_, impact] {
                    if (glow) glow->SetAlpha(1);
                    if (impact) impact->SetActive(true);
                  }),
                  Parallel(Delayed(0.25, AlphaTo(glowSpriteRenderer_, 0, 0.25)),
                           ScaleTo(rewardSpriteRenderer_->Object(), 0, 1.0 / 60)));
}

}  // namespace Quorvel
