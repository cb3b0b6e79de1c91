#pragma once

#include "engine/particles/ParticleSystem.h"
#include "engine/text/Label.h"

namespace Quorvel {

// Keeps the menu's gold in step with the wallet, without what still flies.
class GoldBar : public Component {
  COMPONENT_BODY(GoldBar)
 public:
  void HardSetCurrency();
  void ResetAddedText(int amount);
  void ActivateAddedText(int amount);  // "+ 50" floats away below the number
  void IncreaseStep(int stepSize);

 protected:
  void OnWake() override;
  void OnStart() override;
  void OnEnabled() override;

 private:
  Handle<Label> goldTextField_, addedGoldTextField_;
  Handle<ParticleSystem> addedGoldParticleSystem_;
  int textCurrency_ = 0, addedAmount_ = 0;
  RoutineHandle addedText_;
  Subscription goldChanged_, holdChanged_;
};

}  // namespace Quorvel
