#pragma once

#include <variant>

#include "commands/Commands.h"
#include "engine/animation/Animator.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/SpriteRenderer.h"
#include "presentation/goods/GoodAssetProvider.h"
#include "ui/widgets/Indicator.h"
#include "view/AnimationValuesProvider.h"

namespace Quorvel {

using OnGiftImpact = std::function<void(const GoodKind&)>;

// One gift: it lands at its place with its amount, and flies into its counter when it is collected. Gold,
// diamonds and scores fly as a cloud, everything else as itself.
class GiftEffect : public Component {
  COMPONENT_BODY(GiftEffect)
 public:
  struct ScoreMaterial {
    ScoreTypes type = ScoreTypes::Stars;
    SpriteRef material;
  };

  void SetAmountAndType(const GoodKind& type, int amount, bool allowZero = false);
  void SetAmount(int amount, bool allowZero = false) { SetAmountAndType(type_, amount, allowZero); }
  // Adds to what there is when the command is made.
  CommandDelegate UpdateAmount(int amount, double duration, double delay = 0);
  void SetSprites(const SpriteRef& gift, const SpriteRef& reflection);
  void SetOffsets(const glm::vec3& offset, const glm::vec3& offsetReflection);
  void SetCastShadow(const SpriteRef& sprite) { castShadowRenderer_->SetSprite(sprite); }
  void MakeStatic();
  void DisableIndicator();
  void PrepareToCollect();

  CommandDelegate PlayShow(const View::GiftEffectAnimValues& timings, const glm::vec2& finalPos,
                           const glm::vec2& scale, int index);
  CommandDelegate PlayCollect(const View::AnimationValuesProvider& timings, OnGiftImpact onImpactAction = {},
                              Handle<SceneObject> customTarget = {}, bool areGoodsHeld = false);
  // Pulls the particles of that system into the gift, until the last one has gone. It waits for the first.
  CommandDelegate MoveGoldParticlesToEffect(Handle<ParticleSystem> particleSystem);

  bool HasFinished() const;
  const GoodKind& GetGoodType() const { return type_; }
  bool IsGold() const { return type_ == GoodKind(GoodTypes::Gold); }
  int Amount() const { return amount_; }
  SceneObject& GiftTransform() const { return giftRenderer_->Object(); }
  SceneObject& GoldTextTransform() const { return goldText_->Object(); }

 private:
  bool IsParticle() const;
  bool HasNoAmount() const { return type_ == GoodKind(GoodTypes::LoginStreakKey); }
  CommandDelegate CollectAsParticles(const View::AnimationValuesProvider& timings, std::function<void()> hit,
                                     Handle<SceneObject> customTarget, bool areGoodsHeld);
  CommandDelegate CollectAsReward(std::function<void()> hit, Handle<SceneObject> customTarget);

  Handle<Animator> animator_, rewardAnimator_;
  Handle<SpriteRenderer> giftRenderer_, reflectionRenderer_, rewardRenderer_, rewardHighlightRenderer_,
      castShadowRenderer_;
  Handle<SceneObject> giftSpriteHolder_, giftReflectionSpriteHolder_;
  Handle<Indicator> amountIndicator_, rewardTransitionIndicator_;
  Handle<Label> goldText_;
  Handle<ParticleSystem> goldenParticles_, diamondParticles_;
  std::vector<ScoreMaterial> scoreMaterials_;
  GoodKind type_ = GoodTypes::Gold;
  int amount_ = 0;
  bool isStatic_ = false;
};

}  // namespace Quorvel
