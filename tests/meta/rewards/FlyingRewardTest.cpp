/*
 * Checks the two reward effects that play as a reward is handed over. One is a particle effect,
 * tested for its choice of particle system, its emission rate and the number it emits; the other
 * flies to a target. Time moves only through the scene's waits, so positions and particles are
 * read after them.
 */
#include <gtest/gtest.h>

#include "engine/template/Template.h"
#include "meta/rewards/RewardEffect.h"
#include "meta/rewards/ShortRewardTransition.h"
#include "tests/kit/PopupScene.h"

using namespace Quorvel;

TEST(FlyingReward, EmitsAsItsRateSays) {
  PopupScene scene;
  auto& reward = *Instantiate("rewards/ShortRewardTransition")->Get<ShortRewardTransition>();
  reward.SwitchTo(RewardParticlesType::Crowns);
  ParticleSystem* sprites = reward.Particles();
  for (const auto type :
       {RewardParticlesType::Diamonds, RewardParticlesType::Stars, RewardParticlesType::Piggy}) {
    reward.SwitchTo(type);
    // These kinds share one particle system with Crowns, so switching among them must keep the
    // same object; Dice has its own.
    EXPECT_EQ(reward.Particles(), sprites);
  }
  reward.SwitchTo(RewardParticlesType::Dice);
  EXPECT_NE(reward.Particles(), sprites);
  reward.SetRelativeRate01(0.5f, true);
  EXPECT_FLOAT_EQ(reward.Particles()->RateOverTime, 6.75f);
  reward.SetRelativeRate01(2, false, true);
  EXPECT_FLOAT_EQ(reward.Particles()->RateOverTime, 20);
  reward.SetRelativeRate01(2, false, false, true);
  // The last flag wins over the relative rate of 2, which gave 20 a moment ago.
  EXPECT_EQ(reward.Particles()->RateOverTime, 0);
  reward.Claim();
  int emitted = 0;
  for (int frame = 0; frame < 90; ++frame) {
    scene.Wait(1.0 / 60);
    // Keeps the highest count seen over 90 frames, or 1.5 seconds, because particles that have
    // expired no longer count at the end.
    emitted = std::max(emitted, reward.Particles()->Count());
  }
  EXPECT_EQ(emitted, 8);
}

TEST(FlyingReward, LooksLikeAReward) {
  PopupScene scene;
  SceneObject& object = *Instantiate("rewards/ShortRewardTransition");
  object.SetLocalScale(glm::vec3(0.03f));
  auto& reward = *object.Get<ShortRewardTransition>();
  reward.SetIndicatorAmount(12);
  reward.TransitionAnimator()->SetTrigger("ClaimReward");
  scene.Wait(0.5);
  scene.Picture("flying-reward");
}

TEST(FlyingReward, AGlowingRewardLandsOnItsTarget) {
  PopupScene scene;
  auto& effect = *Instantiate("rewards/RewardEffect")->Get<RewardEffect>();
  const SpriteRef gold = scene.World.System<SpriteLibrary>().Get("icons/gold");
  effect.Set(gold, nullptr, 2, 3);
  EXPECT_EQ(effect.SpawnPosOffset(), glm::vec3(0, 0.6f, 0));
  // This call replaces the offset of 0.6 from the first one, so the flight below runs without any.
  effect.Set(gold, nullptr, 1, 4);
  EXPECT_EQ(effect.SpawnPosOffset(), glm::vec3(0));
  Commands::RunOn(effect.ShowTransitionEffect({3, 5, 7}, false, Ease::InQuad()), effect);
  scene.Wait(0.72);
  const glm::vec3 place = effect.Object().Position();
  // The target's depth of 7 is not taken over: the effect arrives at x 3 and y 5 but stays at
  // depth 0.
  EXPECT_NEAR(glm::distance(place, glm::vec3(3, 5, 0)), 0, 0.01);
  scene.Wait(0.6);
}
