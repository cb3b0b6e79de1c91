#pragma once

#include "engine/input/PressGuard.h"
#include "engine/scene/Component.h"

namespace Quorvel {

// For a button whose tap costs something or can't be taken back. It answers only to a finger that comes down
// when the player has had time to see it: after it has been in full view and at rest for a while. Who taps on
// and on without looking pays nothing. Switched off, as for a gift, it takes each tap.
class ButtonTapGuard : public Component, public PressGuard {
  COMPONENT_BODY(ButtonTapGuard)
 public:
  bool TakesPress() const override;
  void OnPressRefused() override { WaitFor(afterHaste_); }

 protected:
  void OnEnabled() override { WaitFor(afterSeen_); }
  void OnFrame() override;

 private:
  void WaitFor(double seconds);
  bool IsAtRest() const;
  bool IsInFullView() const;
  bool IsInReach() const;

  // Seconds until it answers: since it came into full view, and since a finger that came too early.
  float afterSeen_ = 1, afterHaste_ = 0.85f;
  double readyAt_ = 0, nextLook_ = 0;  // by the engine's unscaled time
  glm::vec3 place_{0};                 // where it has come to rest
};

}  // namespace Quorvel
