#pragma once

#include "engine/physics/PhysicsBody.h"

namespace Quorvel {

// The leaf over the rim. It hangs on a hinge; the pegs of the wheel lift it and let it fall.
class SpinWheelPointer : public Component {
  COMPONENT_BODY(SpinWheelPointer)
 public:
  static constexpr float HitToAngle = 55;  // degrees, to where the wheel turns

  void EnablePhysic() { SetPhysics(true); }
  void DisablePhysic() { SetPhysics(false); }
  // A peg has slipped past below it.
  void PointerJump(bool playSound, bool impulse);
  // A peg leans against it: no less than that angle.
  void Lift(float degrees);
  void SetAngle(float degrees);

 protected:
  void OnEnabled() override;
  void OnFrame() override;

 private:
  void SetPhysics(bool isOn);

  float hitForce_ = 10;
  Handle<PhysicsBody> body_;
  Handle<PhysicsHinge> hinge_;
};

}  // namespace Quorvel
