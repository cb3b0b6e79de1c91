#pragma once

#include "commands/Commands.h"
#include "engine/render/SpriteRenderer.h"

namespace Quorvel {

// A glowing reward that hops out beside its source and flies to a target on a bent path, largest and
// brightest in the middle of it. Whoever makes one at the root of the scene also destroys it.
class RewardEffect : public Component {
  COMPONENT_BODY(RewardEffect)
 public:
  static constexpr float spawnOffset = 0.6f, curveFactor = 0.66f, angleFactor = 20;

  // As number `index` of `particlesCount` that set out together: each has its own side and bend.
  void Set(const SpriteRef& reward, const SpriteRef& glow, int index, int particlesCount);
  CommandDelegate ShowSpawnEffect();
  // The object keeps its depth. `flatEnd` lets it arrive from the side.
  CommandDelegate ShowTransitionEffect(const glm::vec3& endPosition, bool flatEnd = false,
                                       CommandEase ease = {}, bool isLocalSpace = false);
  const glm::vec3& SpawnPosOffset() const { return spawnPosOffset_; }

 protected:
  void OnWake() override;

 private:
  Handle<SpriteRenderer> rewardSpriteRenderer_, glowSpriteRenderer_;
  Handle<SceneObject> impactParticleSystem_;
  float duration_ = 0.7f;
  std::vector<float> curveScalers_;
  glm::vec2 scaleRange_{1, 1.3f}, alphaRange_{0.3f, 1};
  glm::vec3 defaultScale_{1}, spawnPosOffset_{0};
  float curveScaler_ = 0.1f;
};

}  // namespace Quorvel
