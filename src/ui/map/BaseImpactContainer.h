#pragma once

#include "engine/animation/Animator.h"
#include "engine/template/Template.h"
#include "ui/map/FreezableContainer.h"

namespace Quorvel {

enum class RewardParticlesType;

// A container that trembles when rewards of a level reach it.
class BaseImpactContainer : public FreezableContainer {
  COMPONENT_BODY(BaseImpactContainer)
 public:
  static constexpr const char* ImpactTrigger = "Impact";
  void UpdateContent() override {}
  virtual void TriggerImpact(int /*index*/) {}  // called by the clips of stars and crowns, for each of them
  void ImpactShake() { containerImpactAnimator_->SetTrigger(ImpactTrigger); }
  // Points rise from Play and fly into the container, which counts them. Nothing for 0.
  Routine ShowTransition(int score, RewardParticlesType type, float rate01,
                         std::function<void(int)> updateCallback);

 private:
  Handle<Animator> containerImpactAnimator_;
  Handle<SceneObject> playContainer_, scoreTarget_;
  TemplateRef scorePointsPrefab_;
};

}  // namespace Quorvel
