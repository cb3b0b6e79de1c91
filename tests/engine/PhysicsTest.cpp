#include <gtest/gtest.h>

#include "engine/physics/PhysicsBody.h"

using namespace Quorvel;

namespace {

struct PhysicsTest : testing::Test {
  Engine World;
  SceneObject& Make(std::string name, glm::vec2 position, SceneObject* parent = nullptr) {
    SceneObject& object = World.CreateObject(std::move(name), parent);
    object.SetActive(false);
    object.SetPosition({position, 1});
    return object;
  }
  template <class T>
  static T& Add(SceneObject& object, std::string_view settings) {
    T& component = object.Add<T>();
    Reading reading;
    const Json fields = *Json::Parse(settings);
    for (const auto& [name, value] : fields.Members()) {
      void* place = component.Self();
      const FieldInfo* field = T::StaticClass().FindField(name, place);
      ReadValue(*field->Type, field->In(place), value, reading);
    }
    EXPECT_EQ(reading.Problems, std::vector<std::string>());
    return component;
  }
  void Run(double seconds) {
    for (double time = 0; time < seconds; time += 1.0 / 60) World.Step(1.0 / 60);
  }
};

}  // namespace

// A knob that follows a card, and the holder that hangs on it and is pulled to the side: what a rope needs.
TEST_F(PhysicsTest, AHolderHangsOnItsMovingKnobAndComesToRest) {
  SceneObject& bridge = Make("bridge", {0, 0});
  SceneObject& knobObject = World.CreateObject("knob", &bridge);
  SceneObject& holderObject = World.CreateObject("holder", &knobObject);
  PhysicsBody& knob = Add<PhysicsBody>(knobObject, R"({"kind": "Kinematic"})");
  PhysicsBody& holder = Add<PhysicsBody>(holderObject, R"({"centre": [0, -0.3], "turnDrag": 4})");
  Reading reading;
  PhysicsHinge& hinge = holderObject.Add<PhysicsHinge>();
  void* part = hinge.Self();
  const FieldInfo* other = hinge.Class().FindField("other", part);
  ASSERT_TRUE(other->Type->Reference->Bind(other->In(part), static_cast<EngineObject*>(&knob)));
  bridge.SetActive(true);

  for (int i = 0; i < 50; ++i) {  // one second of physics steps
    knob.MoveTo({0.04f * static_cast<float>(i + 1), 1});
    World.Step(Engine::PhysicsStep);
  }
  EXPECT_NEAR(knobObject.Position().x, 2, 1e-3);
  EXPECT_NEAR(glm::distance(glm::vec2(holderObject.Position()), glm::vec2(2, 1)), 0, 0.02);
  EXPECT_EQ(holderObject.Position().z, 1);  // depth is left alone

  for (int i = 0; i < 1000; ++i) {
    holder.AddForce({25, 0});
    holder.SetVelocity(holder.Velocity() * 0.5f);
    World.Step(Engine::PhysicsStep);
  }
  const float pulled = holderObject.EulerAngles().z;
  EXPECT_GT(pulled, 45);  // towards the pull, against gravity
  EXPECT_LT(pulled, 90);
  Run(20);
  EXPECT_NEAR(std::remainder(holderObject.EulerAngles().z, 360.0f), 0, 1);
  World.TakeChanged();
  World.Step(0.1);
  EXPECT_FALSE(World.TakeChanged());  // at rest it costs no picture
}

TEST_F(PhysicsTest, TriggersNoticeWhatComesNear) {
  SceneObject& wheel = Make("wheel", {0, 0});
  SceneObject& wedge = World.CreateObject("wedge", &wheel);
  wedge.SetLocalPosition({2, 0, 0});
  Add<PhysicsShape>(
      wedge, R"({"kind": "Polygon", "points": [[-0.2, -0.2], [0.2, -0.2], [0, 0.2]], "isTrigger": true})");
  SceneObject& lampObject = Make("lamp", {0, 2});
  PhysicsShape& lamp =
      Add<PhysicsShape>(lampObject, R"({"kind": "Circle", "radius": 0.2, "isTrigger": true})");
  std::string touched;
  const Subscription listener =
      lamp.OnTouched.Subscribe([&](PhysicsShape& other) { touched += other.Object().Name() + ' '; });
  wheel.SetActive(true);
  lampObject.SetActive(true);
  for (int degrees = 0; degrees < 720; degrees += 5) {
    wheel.SetLocalEulerAngles({0, 0, static_cast<float>(degrees)});
    World.Step(Engine::PhysicsStep);
  }
  EXPECT_EQ(touched, "wedge wedge ");
}

TEST_F(PhysicsTest, ShapesGrowOutOfNothingWithTheirObject) {
  SceneObject& popup = Make("popup", {0, 0});
  popup.SetLocalScale({0, 0, 1});
  Add<PhysicsShape>(popup, R"({"size": [10, 1]})");
  SceneObject& ball = Make("ball", {4, 3});
  Add<PhysicsBody>(ball, "{}");
  Add<PhysicsShape>(ball, R"({"kind": "Circle", "radius": 0.5})");
  popup.SetActive(true);
  Run(0.1);
  popup.SetLocalScale({1, 1, 1});
  ball.SetActive(true);
  Run(3);
  EXPECT_NEAR(ball.Position().y, 1, 0.05);
}

TEST_F(PhysicsTest, FallsOntoTheGroundAndSurvivesBeingSwitchedOff) {
  SceneObject& ground = Make("ground", {0, -1});
  Add<PhysicsShape>(ground, R"({"size": [10, 1]})");
  SceneObject& ball = Make("ball", {0, 3});
  PhysicsBody& body = Add<PhysicsBody>(ball, "{}");
  Add<PhysicsShape>(ball, R"({"kind": "Circle", "radius": 0.5})");
  ground.SetActive(true);
  ball.SetActive(true);
  Run(3);
  EXPECT_NEAR(ball.Position().y, 0, 0.05);
  ball.SetActive(false);
  Run(0.1);
  ball.SetActive(true);
  EXPECT_EQ(body.Velocity(), glm::vec2(0));
  body.SetPosition({0, 2});
  body.SetVelocity({1, 0});
  Run(0.2);
  EXPECT_GT(ball.Position().x, 0.1f);
  ground.Destroy();
  Run(2);
  EXPECT_LT(ball.Position().y, -5);
  ball.Destroy();
  Run(0.1);
}
