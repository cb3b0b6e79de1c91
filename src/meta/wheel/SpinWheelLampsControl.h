#pragma once

#include "engine/template/Template.h"
#include "engine/ui/UiImage.h"

namespace Quorvel {

// A light on the wheel's rim, which fades to what it is told.
class SpinWheelLamp : public Component {
  COMPONENT_BODY(SpinWheelLamp)
 public:
  void LoadSkin(const std::string& lampOn, const std::string& lampOff);  // addresses
  void StartAnimation(double duration, float brightness);
  void Flash(double duration) {
    alpha_ = 1;
    StartAnimation(duration, 0);
  }

 protected:
  void OnFrame() override;

 private:
  Handle<UiImage> onImg_, offImg_;
  float alpha_ = 0, brightness_ = 0;
  double deltaTime_ = 0, duration_ = 0.01;
};

// The ring of lamps. Each of its shows ends the one before.
class SpinWheelLampsControl : public Component {
  COMPONENT_BODY(SpinWheelLampsControl)
 public:
  static constexpr double IdleLampInterval = 0.3, IdleNextTime = 0.2, SpinLampDuration = 1.68,
                          RewardBlinkInterval = 0.5, JackpotLampInterval = 0.07, JackpotBlinkInterval = 0.6;

  void LoadSkin(const std::string& lampOn, const std::string& lampOff);
  void ShowIdleAnimation();    // pairs run down both sides, and back
  void ShowSpinAnimation();    // dark, but for what passes
  void Pass(float angle);      // lights the lamp at that angle, clockwise from the top in degrees
  void ShowRewardAnimation();  // every other one blinks
  void ShowJackpotAnimation();

 protected:
  void OnWake() override;

 private:
  void Play(Routine show);
  void All(double duration, float brightness);
  Routine Idle();
  Routine Reward();
  Routine Jackpot();

  TemplateRef lamp_;
  int count_ = 16;
  float radius_ = 514;
  std::vector<Handle<SpinWheelLamp>> lamps_;  // clockwise; the first and the last are beside the top
  std::size_t lastPassed_ = 0;
};

}  // namespace Quorvel
