#include "engine/physics/PhysicsWorld.h"

#include <box2d/box2d.h>

namespace Quorvel {
namespace {

constexpr float gravity = -9.81f;

// Box2D ends the program at what is no number, or has no area.
b2Vec2 ToBox(const glm::vec2& vector) {
  return {std::isfinite(vector.x) ? vector.x : 0, std::isfinite(vector.y) ? vector.y : 0};
}

glm::vec2 ScaleOf(const SceneObject& object) {
  const glm::mat4& world = object.WorldMatrix();
  return {glm::length(glm::vec3(world[0])), glm::length(glm::vec3(world[1]))};
}

// What lies far from its body must not be too small for the precision of its inertia.
float LeastSize(const b2Vec2& place) { return std::max(0.01f, 0.002f * place.Length()); }

void SetCorners(b2PolygonShape& polygon, const std::vector<b2Vec2>& points) {
  b2Vec2 from = points[0], to = points[0];
  for (const b2Vec2& a : points) {
    for (const b2Vec2& b : points) {
      if (b2DistanceSquared(a, b) > b2DistanceSquared(from, to)) from = a, to = b;
    }
  }
  const b2Vec2 along = to - from, middle = 0.5f * (from + to);
  const float length = along.Length(), least = LeastSize(middle);
  float across = 0;
  for (const b2Vec2& point : points) across = std::max(across, std::abs(b2Cross(along, point - from)));
  if (length > least && across > least * length) {
    polygon.Set(points.data(), static_cast<int>(points.size()));
  } else {  // a line or a point
    polygon.SetAsBox(std::max(length / 2, least), least, middle, std::atan2(along.y, along.x));
  }
}

}  // namespace

// Handlers may do anything, so they hear of contacts only after the step.
class PhysicsWorld::Contacts : public b2ContactListener {
 public:
  void BeginContact(b2Contact* contact) override {
    begun_.emplace_back(ShapeOf(*contact->GetFixtureA()), ShapeOf(*contact->GetFixtureB()));
  }
  void Tell() {
    for (const auto& [a, b] : std::exchange(begun_, {})) {
      if (a && b) a->OnTouched.Raise(*b);
      if (a && b) b->OnTouched.Raise(*a);
    }
  }

 private:
  static PhysicsShape* ShapeOf(b2Fixture& fixture) {
    return reinterpret_cast<PhysicsShape*>(fixture.GetUserData().pointer);
  }
  std::vector<std::pair<Handle<PhysicsShape>, Handle<PhysicsShape>>> begun_;
};

PhysicsWorld::PhysicsWorld(Engine&)
    : contacts_(std::make_unique<Contacts>()), world_(std::make_unique<b2World>(b2Vec2(0, gravity))) {
  world_->SetContactListener(contacts_.get());
  const b2BodyDef ground;
  ground_ = world_->CreateBody(&ground);
}
PhysicsWorld::~PhysicsWorld() = default;

b2Body* PhysicsWorld::MakeBody(const SceneObject& object, BodyKind kind) {
  b2BodyDef body;
  const glm::vec3 position = object.Position();
  body.position = ToBox(glm::vec2(position));
  body.angle = glm::radians(object.EulerAngles().z);
  body.type = kind == BodyKind::Static      ? b2_staticBody
              : kind == BodyKind::Kinematic ? b2_kinematicBody
                                            : b2_dynamicBody;
  return world_->CreateBody(&body);
}

// Takes its shapes and hinges along, which then wait for another one.
void PhysicsWorld::RemoveBody(b2Body* body) {
  shapes_.Walk([&](PhysicsShape& shape) {
    if (shape.fixture_ && shape.fixture_->GetBody() == body) shape.fixture_ = nullptr;
  });
  hinges_.Walk([&](PhysicsHinge& hinge) {
    if (hinge.joint_ && (hinge.joint_->GetBodyA() == body || hinge.joint_->GetBodyB() == body)) {
      hinge.joint_ = nullptr;
    }
  });
  world_->DestroyBody(body);
  isUnconnected_ = true;
}

void PhysicsWorld::Remove(PhysicsShape& shape) {
  if (shape.ownBody_) {
    world_->DestroyBody(shape.ownBody_);
  } else if (shape.fixture_) {
    shape.fixture_->GetBody()->DestroyFixture(shape.fixture_);
  }
  shape.ownBody_ = nullptr;
  shape.fixture_ = nullptr;
}

void PhysicsWorld::CallShapesTo(const PhysicsBody& body) {
  shapes_.Walk([&](PhysicsShape& shape) {
    if (shape.ownBody_ && shape.Object().GetAbove<PhysicsBody>() == &body) Remove(shape);
  });
  isUnconnected_ = true;
}

void PhysicsWorld::Remove(PhysicsHinge& hinge) {
  if (hinge.joint_) world_->DestroyJoint(hinge.joint_);
  hinge.joint_ = nullptr;
}

void PhysicsWorld::Connect() {
  isUnconnected_ = false;
  shapes_.Walk([this](PhysicsShape& shape) {
    if (!shape.fixture_) Connect(shape);
  });
  hinges_.Walk([this](PhysicsHinge& hinge) {
    if (!hinge.joint_) Connect(hinge);
  });
}

void PhysicsWorld::Connect(PhysicsShape& shape) {
  SceneObject& object = shape.Object();
  PhysicsBody* owner = object.GetAbove<PhysicsBody>();
  b2Body* body = owner ? owner->body_ : nullptr;
  if (!body) {
    // Two bodies that stand still never touch; a trigger has to notice its neighbours all the same.
    body = MakeBody(object, shape.isTrigger_ ? BodyKind::Dynamic : BodyKind::Static);
    body->SetGravityScale(0);
    shape.ownBody_ = body;
    shape.seenPose_ = object.PoseVersion();
  }
  // Into the body's own space, with the sizes that things have in the world.
  const auto place = [&](const glm::vec2& local) {
    return body->GetLocalPoint(ToBox(glm::vec2(object.TransformPoint({local, 0}))));
  };
  b2CircleShape circle;
  b2PolygonShape polygon;
  b2FixtureDef fixture;
  fixture.shape = &polygon;
  if (shape.kind_ == ShapeKind::Circle) {
    circle.m_p = place(shape.centre_);
    circle.m_radius = std::max(shape.radius_ * ScaleOf(object).x, LeastSize(circle.m_p));
    fixture.shape = &circle;
  } else {
    std::vector<glm::vec2> corners = shape.points_;
    if (shape.kind_ == ShapeKind::Box) {
      const glm::vec2 half = shape.size_ / 2.0f;
      corners = {-half, {half.x, -half.y}, half, {-half.x, half.y}};
    }
    std::vector<b2Vec2> points;
    for (const glm::vec2& corner : corners) points.push_back(place(shape.centre_ + corner));
    if (points.size() < 3 || points.size() > b2_maxPolygonVertices) {
      Log::Error("{} has a shape of {} corners", object.Path(), points.size());
      points = {{0, 0}, {0.01f, 0}, {0, 0.01f}};
    }
    SetCorners(polygon, points);
  }
  fixture.density = 1;
  fixture.isSensor = shape.isTrigger_;
  fixture.userData.pointer = reinterpret_cast<std::uintptr_t>(&shape);
  shape.fixture_ = body->CreateFixture(&fixture);
  shape.madeFor_ = ScaleOf(object);
  if (owner) owner->Weigh();
}

void PhysicsWorld::Connect(PhysicsHinge& hinge) {
  const PhysicsBody* own = hinge.Object().Get<PhysicsBody>();
  const PhysicsBody* other = hinge.other_.Get();
  if (!own || !own->body_ || (other && !other->body_)) return;  // its time will come
  b2RevoluteJointDef joint;
  joint.Initialize(other ? other->body_ : ground_, own->body_,
                   ToBox(glm::vec2(hinge.Object().TransformPoint({hinge.anchor_, 0}))));
  joint.enableLimit = hinge.limits_.x < hinge.limits_.y;
  joint.lowerAngle = glm::radians(hinge.limits_.x);
  joint.upperAngle = glm::radians(hinge.limits_.y);
  hinge.joint_ = world_->CreateJoint(&joint);
}

void PhysicsWorld::Step(double deltaTime) {
  if (bodies_.Size() == 0 && shapes_.Size() == 0) return;
  bodies_.Walk([](PhysicsBody& body) { body.Follow(); });
  shapes_.Walk([this](PhysicsShape& shape) {
    const std::uint32_t pose = shape.Object().PoseVersion();
    if (std::exchange(shape.seenPose_, pose) == pose) return;
    // A popup that grows out of nothing takes its shapes along.
    const glm::vec2 change = glm::abs(ScaleOf(shape.Object()) - shape.madeFor_);
    if (shape.fixture_ &&
        std::max(change.x, change.y) > 0.01f * std::max(shape.madeFor_.x, shape.madeFor_.y)) {
      Remove(shape);
      isUnconnected_ = true;
    }
    if (!shape.ownBody_) return;
    shape.ownBody_->SetTransform(ToBox(glm::vec2(shape.Object().Position())),
                                 glm::radians(shape.Object().EulerAngles().z));
    shape.ownBody_->SetAwake(true);
  });
  if (isUnconnected_) Connect();
  constexpr int velocityRounds = 8, positionRounds = 3;
  world_->Step(static_cast<float>(deltaTime), velocityRounds, positionRounds);
  // A body whose object hangs below another one's was moved along with it and has to be put back.
  constexpr int deepestNesting = 4;
  bool hasMoved = true;
  for (int i = 0; i < deepestNesting && hasMoved; ++i) {
    hasMoved = false;
    bodies_.Walk([&](PhysicsBody& body) { hasMoved = body.Lead() || hasMoved; });
  }
  contacts_->Tell();
}

}  // namespace Quorvel
