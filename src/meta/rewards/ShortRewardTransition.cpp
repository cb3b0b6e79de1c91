#include "meta/rewards/ShortRewardTransition.h"

#include "core/Assert.h"
#include "core/extension/Extensions.h"

namespace Quorvel {

ENUM(RewardParticlesType, Gold, Diamonds, Flowers, Microphones, Stars, Crowns, Piggy, Dice, Custom)
RECORD(ShortRewardTransition::ScoreMaterial, type, material, sprite)
COMPONENT(ShortRewardTransition, Component,
          FIELDS(amountIndicator_, transitionAnimator_, rewardSprite_, shinnyRewardSprite_,
                 rewardScaledSprite_, highlight_, highlightSprite_, goldText_, trail_, goldParticles_,
                 spriteParticles_, diceParticles_, customParticles_, sortingGroup_, blueIndicator_,
                 blueIndicatorText_, scoreMaterials_),
          METHODS(PlayParticles, PlayTrail))

void ShortRewardTransition::OnWake() {
  Assert::IsTrue(!scoreMaterials_.empty(), "scoreMaterials.Length > 0");
  if (rewardScaledSprite_) rewardScaledSprite_->SetEnabled(false);
}

ParticleSystem* ShortRewardTransition::Particles() const {
  switch (currentType_) {
    case RewardParticlesType::Gold:
      return goldParticles_.Get();
    case RewardParticlesType::Dice:
      return diceParticles_.Get();
    case RewardParticlesType::Custom:
      return customParticles_.Get();
    default:
      return spriteParticles_.Get();
  }
}

void ShortRewardTransition::PlayParticles() {
  if (ParticleSystem* particles = Particles()) particles->Play();
}

void ShortRewardTransition::SetSortingIndex(int index) {
  sortingGroup_->SetOrder(index + defaultSortingGroup);
}

void ShortRewardTransition::SetIndicatorAmount(int amount) {
  amountIndicator_->SetAmount(amount);
  amountIndicator_->ForceUpdateText();
}

void ShortRewardTransition::SetGoldAmount(int amount, bool hide) {
  goldText_->SetText(Extension::AsGoldString(amount));
  goldText_->SetEnabled(true);
  if (hide) goldText_->Object().SetLocalScale(glm::vec3(0));
}

void ShortRewardTransition::SetBlueIndicator(bool show, const std::string& text) {
  blueIndicator_->SetActive(show);
  blueIndicatorText_->SetText(text);
}

void ShortRewardTransition::SetRewardSprite(const SpriteRef& sprite, float scale) {
  for (const auto& image : {rewardSprite_, shinnyRewardSprite_, rewardScaledSprite_})
    image->SetSprite(sprite);
  for (const auto& image : {rewardSprite_, rewardScaledSprite_}) {
    image->Object().SetLocalScale(image->Object().LocalScale() * scale);
  }
}

void ShortRewardTransition::SetTrailGravity(bool active) { trail_->Gravity = active ? 1.0f : 0.0f; }
void ShortRewardTransition::SetHighlight(bool active) { highlightSprite_->SetEnabled(active); }

void ShortRewardTransition::InitScale(float localScale, float imageScale, float trailScale,
                                      float highlightScale, float trailShapeScale, bool centerHighlight) {
  const auto multiply = [](SceneObject& object, float factor) {
    object.SetLocalScale(object.LocalScale() * factor);
  };
  multiply(Object(), localScale);
  if (imageScale != 1) {
    multiply(rewardSprite_->Object(), imageScale);
    rewardSprite_->SetEnabled(false);
    multiply(rewardScaledSprite_->Object(), imageScale);
    rewardScaledSprite_->SetEnabled(true);
  }
  multiply(trail_->Object(), trailScale);
  trail_->Shape.Radius *= trailShapeScale;
  multiply(*highlight_, highlightScale);
  if (!centerHighlight) return;
  const glm::vec3 place = highlight_->LocalPosition();
  highlight_->SetLocalPosition({place.x, 0, place.z});
}

void ShortRewardTransition::SwitchTo(RewardParticlesType type) {
  currentType_ = type;
  const auto look = std::ranges::find(scoreMaterials_, type, &ScoreMaterial::type);
  const bool isKnown = look != scoreMaterials_.end();
  if (type != RewardParticlesType::Custom)
    Assert::IsTrue(isKnown, [&] { return fmt::format("no look for {}", NameOf(type)); });
  ApplyTexture(customParticles_.Get(), type, rewardSprite_->GetSprite());
  spriteParticles_->Picture = isKnown ? look->material : nullptr;
  const bool keepsSprite = type == RewardParticlesType::Gold || type == RewardParticlesType::Dice ||
                           type == RewardParticlesType::Custom;
  if (!keepsSprite) rewardSprite_->SetSprite(isKnown ? look->sprite : nullptr);
}

void ShortRewardTransition::ApplyTexture(ParticleSystem* renderer, RewardParticlesType type,
                                         const SpriteRef& sprite) {
  if (type == RewardParticlesType::Custom && renderer && sprite) renderer->Picture = sprite;
}

void ShortRewardTransition::Claim() {
  const bool isGold = currentType_ == RewardParticlesType::Gold,
             isCustom = currentType_ == RewardParticlesType::Custom;
  transitionAnimator_->SetTrigger(isGold     ? GoldAnimTrigger
                                  : isCustom ? CustomAnimTrigger
                                             : CustomParticlesAnimTrigger);
}

void ShortRewardTransition::ClaimShort(float speedup) {
  const bool isGold = currentType_ == RewardParticlesType::Gold,
             isDice = currentType_ == RewardParticlesType::Dice;
  transitionAnimator_->SetTrigger(isGold   ? GoldShortAnimTrigger
                                  : isDice ? DiceAnimShortTrigger
                                           : CustomShortParticlesAnimTrigger);
  transitionAnimator_->SetSpeed(speedup);
}

void ShortRewardTransition::ClaimShortEvent() { transitionAnimator_->SetTrigger(GoldShortEventAnimTrigger); }
void ShortRewardTransition::ClaimCustomShort() { transitionAnimator_->SetTrigger(CustomShort); }

void ShortRewardTransition::SetRelativeRate01(float rate, bool useMinRateClip, bool unclamp, bool useBurst) {
  ParticleSystem* particles = Particles();
  if (!particles) return;
  ApplyParticleSystemProperty(particles, true, EnableTrails);
  const float relative = unclamp ? rate : std::clamp(rate, 0.0f, 1.0f);
  particles->RateOverTime =
      glm::mix(useMinRateClip ? minRelativeRate : 0.0f, 1.0f, relative) * defaultEmissionRate;
  if (!useBurst) return;
  constexpr int mostParticles = 8;
  const float perSecond = particles->RateOverTime;
  const int cycles = std::min(static_cast<int>(perSecond), mostParticles);
  particles->Bursts.clear();
  if (cycles > 0)
    particles->Bursts.push_back({.Time = 0, .Count = 1, .Cycles = cycles, .Interval = 1 / perSecond});
  particles->RateOverTime = 0;
}

void ShortRewardTransition::ApplyParticleSystemProperty(ParticleSystem* particleSystem, bool enableParticle,
                                                        bool enableTrails) {
  if (!particleSystem) return;
  particleSystem->Emits = enableParticle;
  particleSystem->Trail.Enabled = enableTrails;
}

}  // namespace Quorvel
