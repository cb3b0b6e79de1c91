#pragma once

#include "engine/animation/Animator.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/ui/UiImage.h"
#include "ui/widgets/Indicator.h"

namespace Quorvel {

// The picture of a reward that leaves the map for the place where it is counted.
class FlyingReward : public Component {
  COMPONENT_BODY(FlyingReward)
 public:
  void SetPicture(SpriteRef sprite);
  void SetAmount(int amount);
  void HideAmount() { amount_->ForceHide(); }
  Animator& Motion() const { return *animator_; }
  ParticleSystem& Gold() const { return *gold_; }

 private:
  Handle<Animator> animator_;
  Handle<UiImage> picture_;
  Handle<Indicator> amount_;
  Handle<ParticleSystem> gold_;
};

}  // namespace Quorvel
