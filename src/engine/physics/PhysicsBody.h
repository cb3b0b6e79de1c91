#pragma once

#include "engine/Engine.h"

class b2Body;
class b2Fixture;
class b2Joint;

namespace Quorvel {

enum class BodyKind {
  Static,
  Kinematic,  // goes only where it is told to, and pushes others
  Dynamic
};

// A body in the plane of x and y that moves its scene object. Depth is left alone. Whoever moves the object
// moves the body along. Positions and velocities are those of the world, angles degrees.
class PhysicsBody : public Component {
  COMPONENT_BODY(PhysicsBody)
 public:
  void SetKind(BodyKind kind);
  BodyKind Kind() const { return kind_; }
  // A kinematic body gets there within the next physics step, taking along what hangs on it.
  void MoveTo(const glm::vec2& position);
  void SetPosition(const glm::vec2& position);  // at once; the velocity stays
  glm::vec2 Velocity() const;
  void SetVelocity(const glm::vec2& velocity);
  void SetTurnSpeed(float degreesPerSecond);
  void AddForce(const glm::vec2& force);  // at the centre of mass, for one physics step
  void AddImpulse(const glm::vec2& impulse);

 protected:
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  friend class PhysicsWorld;
  void Weigh();  // after its shapes have changed
  void Follow();
  bool Lead();  // moves the object; false when it is there already

  BodyKind kind_ = BodyKind::Dynamic;
  float mass_ = 1;
  glm::vec2 centre_{0};  // of mass, in the object's own space
  float gravity_ = 1, drag_ = 0, turnDrag_ = 0.05f;

  b2Body* body_ = nullptr;
  bool isMoved_ = false;  // by MoveTo
  std::uint32_t seenPose_ = 0;
};

enum class ShapeKind { Box, Circle, Polygon };

// What a body touches others with: it belongs to the nearest body above it. Without one it stands where its
// object stands.
class PhysicsShape : public Component {
  COMPONENT_BODY(PhysicsShape)
 public:
  Event<PhysicsShape&> OnTouched;  // once for each beginning contact, after the physics step

 protected:
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  friend class PhysicsWorld;
  ShapeKind kind_ = ShapeKind::Box;
  glm::vec2 centre_{0}, size_{1};
  float radius_ = 0.5f;
  std::vector<glm::vec2> points_;  // of a convex polygon, 3 to 8
  bool isTrigger_ = false;         // notices contacts, but lets everything through

  b2Fixture* fixture_ = nullptr;
  b2Body* ownBody_ = nullptr;  // when there is no PhysicsBody above
  glm::vec2 madeFor_{0};       // its object's scale in the world
  std::uint32_t seenPose_ = 0;
};

// Lets the body beside it turn about a point of another body, or of the world.
class PhysicsHinge : public Component {
  COMPONENT_BODY(PhysicsHinge)
 protected:
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  friend class PhysicsWorld;
  Handle<PhysicsBody> other_;
  glm::vec2 anchor_{0};  // in the object's own space
  glm::vec2 limits_{0};  // least and greatest angle from where it began; equal ones do not limit

  b2Joint* joint_ = nullptr;
};

}  // namespace Quorvel
