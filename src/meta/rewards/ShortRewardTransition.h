#pragma once

#include "base/Random.h"
#include "commands/Commands.h"
#include "engine/animation/Animator.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/SortingGroup.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/text/Label.h"
#include "ui/widgets/Indicator.h"

namespace Quorvel {

struct TopBarRewardSoundEffects;

// What the particles of a flying reward look like.
enum class RewardParticlesType { Gold, Diamonds, Flowers, Microphones, Stars, Crowns, Piggy, Dice, Custom };

// The small object that every reward is shown as: it pops up where it was won and flies into its counter.
// Made from the template rewards/ShortRewardTransition, set up, then handed to one of the collect commands,
// which also destroy it.
class ShortRewardTransition : public Component {
  COMPONENT_BODY(ShortRewardTransition)
 public:
  static constexpr const char* GoldAnimTrigger = "ClaimGold";
  static constexpr const char* GoldShortAnimTrigger = "ShortGold";
  static constexpr const char* CustomParticlesAnimTrigger = "ClaimParticles";
  static constexpr const char* CustomShortParticlesAnimTrigger = "ShortParticles";
  static constexpr const char* DiceAnimShortTrigger = "ClaimDice";
  static constexpr const char* GoldShortEventAnimTrigger = "ShortGoldEvent";
  static constexpr const char* CustomShort = "ClaimCustomShort";
  static constexpr const char* CustomAnimTrigger = "ClaimCustom";
  static constexpr float defaultEmissionRate = 10;  // particles a second at rate 1
  static constexpr float minRelativeRate = 0.35f;
  static constexpr int defaultSortingGroup = 10002;

  // The pictures of a look.
  struct ScoreMaterial {
    RewardParticlesType type = RewardParticlesType::Gold;
    SpriteRef material;  // of its particles
    SpriteRef sprite;    // of the reward
  };

  ParticleSystem* Particles() const;  // of the current look
  Indicator* AmountIndicator() const { return amountIndicator_.Get(); }
  Animator* TransitionAnimator() const { return transitionAnimator_.Get(); }
  Label* GoldText() const { return goldText_.Get(); }

  void SetSortingIndex(int index);
  void SetIndicatorAmount(int amount);
  void SetGoldAmount(int amount, bool hide = false);
  void SetBlueIndicator(bool show, const std::string& text = {});
  void SetRewardSprite(const SpriteRef& sprite, float scale = 1);
  void SetTrailGravity(bool active);
  void SetHighlight(bool active);
  // All of these multiply what there is, so a second call scales again.
  void InitScale(float localScale, float imageScale = 1, float trailScale = 1, float highlightScale = 1,
                 float trailShapeScale = 1, bool centerHighlight = false);
  void SwitchTo(RewardParticlesType type);
  void ApplyTexture(ParticleSystem* renderer, RewardParticlesType type, const SpriteRef& sprite);

  void Claim();
  void ClaimShort(float speedup = 1);
  void ClaimShortEvent();
  void ClaimCustomShort();
  // From 0 to 1 of the usual emission; `unclamp` allows more. A burst emits one by one, 8 at most.
  void SetRelativeRate01(float rate, bool useMinRateClip = false, bool unclamp = false,
                         bool useBurst = false);
  static void ApplyParticleSystemProperty(ParticleSystem* particleSystem, bool enableParticle,
                                          bool enableTrails);
  bool EnableTrails = false;

  // Gold hops out and into the counter of the top bar, while the amount counts down.
  CommandDelegate CollectGoldReward(int amount, std::optional<float> textOffsetY = {},
                                    bool hideAmount = false);
  // One flight to the top bar, or to the target.
  CommandDelegate CollectReward(bool lift, Handle<SceneObject> customTarget = {},
                                std::function<void()> onHit = {});
  CommandDelegate CollectReward(bool lift, Handle<SceneObject> customTarget, std::function<void()> onHit,
                                const TopBarRewardSoundEffects& sounds);
  // One object for each unit: they spread out, and leave one after the other.
  CommandDelegate CollectRewardsCloud(int amount, const SpriteRef& singleAsset,
                                      std::optional<glm::vec3> pos = {},
                                      Handle<SceneObject> customTarget = {}, std::function<void()> onHit = {},
                                      float endScale = 1);

  void PlayParticles();  // called by the clips, as is the next one
  void PlayTrail() { trail_->Play(); }

 protected:
  void OnWake() override;

 private:
  Handle<Indicator> amountIndicator_;
  Handle<Animator> transitionAnimator_;
  Handle<SpriteRenderer> rewardSprite_, shinnyRewardSprite_, rewardScaledSprite_, highlightSprite_;
  Handle<SceneObject> highlight_, blueIndicator_;
  Handle<Label> goldText_, blueIndicatorText_;
  Handle<ParticleSystem> trail_, goldParticles_, spriteParticles_, diceParticles_, customParticles_;
  Handle<SortingGroup> sortingGroup_;
  std::vector<ScoreMaterial> scoreMaterials_;
  Random delaysRandom_;
  RewardParticlesType currentType_ = RewardParticlesType::Gold;
};

}  // namespace Quorvel
