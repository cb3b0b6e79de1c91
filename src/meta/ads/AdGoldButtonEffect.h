#pragma once

#include "base/Curve.h"
#include "commands/Commands.h"
#include "core/types/AdTypes.h"
#include "engine/animation/Animator.h"
#include "engine/text/Label.h"
#include "ui/widgets/YieldButton.h"
#include "view/AnimationValuesProvider.h"

namespace Quorvel {

class GiftEffect;

// The amount on a button that offers gold for an ad. When it was earned, it flies off to where the gold is
// counted.
class AdGoldButtonEffect : public Component {
  COMPONENT_BODY(AdGoldButtonEffect)
 public:
  static constexpr const char *TextGoldClaimAnimationTrigger = "ClaimWatchedAdGold", *ResetTrigger = "Reset";

  // What the tap does: when the ad has been seen, `credit` puts the gold into the wallet; then the amount
  // flies to totalGold, where the gift counts up.
  Routine OnAdButtonClicked(RewardedPlacement placement, Handle<SceneObject> totalGold,
                            std::function<void()> credit, int adReward, Handle<GiftEffect> updatedGift = {});

  CommandDelegate PlayTextGoldAnimation(const View::AdGoldAnimValues& timings, const glm::vec2& finalPos,
                                        CommandDelegate updateGift = Commands::None());
  // Makes way for what its popup shows next.
  CommandDelegate MoveAndDestroy(const View::AdGoldAnimValues& timings, const glm::vec2& finalPos,
                                 float timeToAchieveHorizontalFinalPos);
  void DisableText() { goldText_->SetEnabled(false); }

 protected:
  void OnWake() override;
  void OnEnabled() override;

 private:
  Handle<Label> goldText_;
  Handle<YieldButton> adButton_;
  // Of effects whose gold jumps.
  bool jumpingGold_ = false;
  Handle<SceneObject> particleGoldImpactTransform_;
  Handle<Animator> adGoldAnimator_;
  std::shared_ptr<const View::AnimationValuesProvider> animProvider_;
  Curve curveX_, curveY_;
};

}  // namespace Quorvel
