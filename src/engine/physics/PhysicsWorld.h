#pragma once

#include "engine/physics/PhysicsBody.h"

class b2World;

namespace Quorvel {

// Moves all bodies every Engine::PhysicsStep, after the components' own physics step.
class PhysicsWorld : public EngineSystem {
 public:
  static constexpr Phase RunsIn = Phase::Physics;
  explicit PhysicsWorld(Engine&);
  ~PhysicsWorld() override;
  void Step(double deltaTime) override;

 private:
  friend class PhysicsBody;
  friend class PhysicsShape;
  friend class PhysicsHinge;
  class Contacts;

  b2Body* MakeBody(const SceneObject& object, BodyKind kind);
  void RemoveBody(b2Body* body);
  void Remove(PhysicsShape& shape);
  void CallShapesTo(const PhysicsBody& body);  // those that had to stand alone until now
  void Remove(PhysicsHinge& hinge);
  // Shapes and hinges are joined to their bodies before a step, when all of them exist.
  void Connect();
  void Connect(PhysicsShape& shape);
  void Connect(PhysicsHinge& hinge);

  std::unique_ptr<Contacts> contacts_;
  std::unique_ptr<b2World> world_;
  b2Body* ground_ = nullptr;
  ActiveList<PhysicsBody> bodies_;
  ActiveList<PhysicsShape> shapes_;
  ActiveList<PhysicsHinge> hinges_;
  bool isUnconnected_ = false;
};

}  // namespace Quorvel
