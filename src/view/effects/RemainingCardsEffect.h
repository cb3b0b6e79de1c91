#pragma once

#include "engine/animation/Animator.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/text/Label.h"

namespace Quorvel::View {

// Carries off a card that is left after a won level, and shows the gold it earns. It plays by itself; whoever
// makes it hangs the card on the pivot, and removes both when the animator's clip is over.
class RemainingCardsEffect : public Component {
  COMPONENT_BODY(RemainingCardsEffect)
 public:
  const Handle<Animator>& RemainingCardsEffectAnimator() const { return remainingCardsEffectAnimator_; }
  const Handle<SceneObject>& AnimationPivot() const { return animationPivot_; }
  // One burst; its count is the gold's.
  const Handle<ParticleSystem>& CoinEffect() const { return coinEffect_; }
  const Handle<Label>& GoldText() const { return goldText_; }

 private:
  Handle<Animator> remainingCardsEffectAnimator_;
  Handle<SceneObject> animationPivot_;
  Handle<ParticleSystem> coinEffect_;
  Handle<Label> goldText_;
};

}  // namespace Quorvel::View
