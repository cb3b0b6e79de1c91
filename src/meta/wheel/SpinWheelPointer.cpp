/*
 * Moves the pointer in two ways: physics swings it on its hinge, or callers set its angle
 * directly. Both switch together in SetPhysics.
 */
#include "meta/wheel/SpinWheelPointer.h"

#include "core/services/Audio.h"
#include "core/types/Sounds.h"

namespace Quorvel {

COMPONENT(SpinWheelPointer, Component, FIELDS(hitForce_, body_, hinge_))

void SpinWheelPointer::OnEnabled() {
  DisablePhysic();
  SetAngle(0);
}

void SpinWheelPointer::SetPhysics(bool isOn) {
  body_->SetKind(isOn ? BodyKind::Dynamic : BodyKind::Kinematic);
  hinge_->SetEnabled(isOn);
}

// The hinge lets it swing, but not leave its place.
void SpinWheelPointer::OnFrame() {
  if (glm::vec2(Object().LocalPosition()) != glm::vec2(0)) Object().SetLocalPosition(glm::vec3(0));
}

void SpinWheelPointer::SetAngle(float degrees) {
  Object().SetLocalEulerAngles({0, 0, degrees});
  // Otherwise the speed of an earlier swing would carry it off the angle just set.
  body_->SetTurnSpeed(0);
}

void SpinWheelPointer::Lift(float degrees) {
  // Reads 350 as -10, so a pointer swung to the other side still counts as lower and gets lifted.
  const float angle = std::remainder(Object().LocalEulerAngles().z, 360.0f);
  if (angle < degrees) SetAngle(degrees);
}

void SpinWheelPointer::PointerJump(bool playSound, bool impulse) {
  if (playSound) PlayRandomAudio(SoundEffectType::SpinWheelHit);
  if (!impulse) return;
  Lift(HitToAngle);
  body_->AddImpulse({hitForce_, 0});
}

}  // namespace Quorvel
