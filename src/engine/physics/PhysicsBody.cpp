#include "engine/physics/PhysicsBody.h"

#include <box2d/box2d.h>

#include "engine/physics/PhysicsWorld.h"

namespace Quorvel {

ENUM(BodyKind, Static, Kinematic, Dynamic)
ENUM(ShapeKind, Box, Circle, Polygon)
COMPONENT(PhysicsBody, Component, FIELDS(kind_, mass_, centre_, gravity_, drag_, turnDrag_))
COMPONENT(PhysicsShape, Component, FIELDS(kind_, centre_, size_, radius_, points_, isTrigger_))
COMPONENT(PhysicsHinge, Component, FIELDS((other_, MayBeUnbound), anchor_, limits_))

namespace {
PhysicsWorld& WorldOf(const Component& component) { return component.GetEngine().System<PhysicsWorld>(); }
}  // namespace

void PhysicsBody::OnEnabled() {
  PhysicsWorld& world = WorldOf(*this);
  world.bodies_.Add(*this);
  body_ = world.MakeBody(Object(), kind_);
  body_->SetGravityScale(gravity_);
  body_->SetLinearDamping(drag_);
  body_->SetAngularDamping(turnDrag_);
  seenPose_ = Object().PoseVersion();
  Weigh();
  world.CallShapesTo(*this);
}

void PhysicsBody::OnDisabled() {
  PhysicsWorld& world = WorldOf(*this);
  world.bodies_.Remove(*this);
  if (body_) world.RemoveBody(std::exchange(body_, nullptr));
}

// The shapes say how the mass is spread; without any it is a small disc.
void PhysicsBody::Weigh() {
  if (!body_ || kind_ != BodyKind::Dynamic) return;
  constexpr float discInertia = 0.02f;  // of 1 mass with a radius of 0.2
  body_->ResetMassData();
  b2MassData data;
  body_->GetMassData(&data);
  const bool isShaped = body_->GetFixtureList() && data.I > 0 && data.mass > 0;
  const float spread =
      isShaped ? (data.I - data.mass * data.center.LengthSquared()) / data.mass : discInertia;
  const glm::vec2 centre(Object().TransformVector({centre_, 0}));
  data.center = body_->GetLocalVector({centre.x, centre.y});
  data.mass = std::max(mass_, 1e-3f);
  const float away = data.center.LengthSquared();
  data.I = data.mass * (std::max(spread, 1e-4f * (1 + away)) + away);  // more than rounding takes
  body_->SetMassData(&data);
}

void PhysicsBody::SetKind(BodyKind kind) {
  if (kind_ == kind) return;
  kind_ = kind;
  if (!body_) return;
  body_->SetType(kind == BodyKind::Static      ? b2_staticBody
                 : kind == BodyKind::Kinematic ? b2_kinematicBody
                                               : b2_dynamicBody);
  Weigh();
}

void PhysicsBody::MoveTo(const glm::vec2& position) {
  if (!body_) return;
  const auto step = static_cast<float>(Engine::PhysicsStep);
  Follow();  // what the object did since; it leaves out the least steps of its body
  const b2Vec2 now = body_->GetPosition();
  body_->SetLinearVelocity({(position.x - now.x) / step, (position.y - now.y) / step});
  isMoved_ = true;
}

void PhysicsBody::SetPosition(const glm::vec2& position) {
  Object().SetPosition({position, Object().Position().z});
}

glm::vec2 PhysicsBody::Velocity() const {
  return body_ ? glm::vec2(body_->GetLinearVelocity().x, body_->GetLinearVelocity().y) : glm::vec2(0);
}
void PhysicsBody::SetVelocity(const glm::vec2& velocity) {
  if (body_) body_->SetLinearVelocity({velocity.x, velocity.y});
}
void PhysicsBody::SetTurnSpeed(float degreesPerSecond) {
  if (body_) body_->SetAngularVelocity(glm::radians(degreesPerSecond));
}
void PhysicsBody::AddForce(const glm::vec2& force) {
  if (body_) body_->ApplyForceToCenter({force.x, force.y}, true);
}
void PhysicsBody::AddImpulse(const glm::vec2& impulse) {
  if (body_) body_->ApplyLinearImpulseToCenter({impulse.x, impulse.y}, true);
}

void PhysicsBody::Follow() {
  if (seenPose_ == Object().PoseVersion()) return;
  const glm::vec3 position = Object().Position();
  if (!std::isfinite(position.x + position.y)) return;
  body_->SetTransform({position.x, position.y}, glm::radians(Object().EulerAngles().z));
  body_->SetAwake(true);
  seenPose_ = Object().PoseVersion();
}

bool PhysicsBody::Lead() {
  if (std::exchange(isMoved_, false)) body_->SetLinearVelocity({0, 0});
  const glm::vec3 position = Object().Position();
  const b2Vec2 goal = body_->GetPosition();
  const float angle = glm::degrees(body_->GetAngle());
  const float turn = std::remainder(angle - Object().EulerAngles().z, 360.0f);
  if (!body_->IsAwake() && seenPose_ == Object().PoseVersion()) return false;
  constexpr float nothing = 1e-5f, noTurn = 1e-2f;
  const bool hasMoved = std::abs(goal.x - position.x) > nothing || std::abs(goal.y - position.y) > nothing;
  if (hasMoved) Object().SetPosition({goal.x, goal.y, position.z});
  if (std::abs(turn) > noTurn) Object().SetEulerAngles({0, 0, angle});
  seenPose_ = Object().PoseVersion();
  return hasMoved || std::abs(turn) > noTurn;
}

void PhysicsShape::OnEnabled() {
  PhysicsWorld& world = WorldOf(*this);
  world.shapes_.Add(*this);
  world.isUnconnected_ = true;
}
void PhysicsShape::OnDisabled() {
  PhysicsWorld& world = WorldOf(*this);
  world.Remove(*this);
  world.shapes_.Remove(*this);
}
void PhysicsHinge::OnEnabled() {
  PhysicsWorld& world = WorldOf(*this);
  world.hinges_.Add(*this);
  world.isUnconnected_ = true;
}
void PhysicsHinge::OnDisabled() {
  PhysicsWorld& world = WorldOf(*this);
  world.Remove(*this);
  world.hinges_.Remove(*this);
}

}  // namespace Quorvel
