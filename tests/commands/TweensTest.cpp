#include <gtest/gtest.h>

#include "base/Color.h"
#include "commands/CommandBehaviour.h"
#include "commands/Curves.h"
#include "commands/Shakes.h"
#include "engine/Engine.h"

using namespace Quorvel;
using namespace Quorvel::Commands;

namespace {

template <class T>
std::vector<T> Written(const CommandDelegate& command, const Ref<T>& value, double step, int ticks) {
  std::vector<T> written;
  for (int i = 0; i < ticks; ++i) {
    double time = step;
    command(time);
    written.push_back(value.Value());
  }
  return written;
}

void RunFor(const CommandDelegate& command, double seconds, int ticks = 60) {
  for (int i = 0; i < ticks; ++i) {
    double time = seconds / ticks;
    if (command(time)) return;
  }
}

}  // namespace

TEST(Ref, ReadsZeroAndIgnoresWritesWhileItIsEmpty) {
  const Ref<Color> color;
  color.SetValue({1, 1, 1, 1});
  EXPECT_EQ(color.Value(), (Color{0, 0, 0, 0}));
  EXPECT_EQ(Ref<glm::vec3>().Value(), glm::vec3(0));
  EXPECT_EQ(Ref<int>().Value(), 0);
}

TEST(ValueTweens, CaptureTheirStartWhenTheyBegin) {
  const auto value = Ref<float>::Create(0);
  const CommandDelegate to = ChangeTo(value, 10, 1);
  value.SetValue(4);
  EXPECT_EQ(Written(to, value, 0.25, 4), (std::vector<float>{5.5f, 7, 8.5f, 10}));
  value.SetValue(8);
  EXPECT_EQ(Written(ChangeFrom(value, 0, 1), value, 0.5, 2), (std::vector<float>{4, 8}));
  value.SetValue(0);
  EXPECT_EQ(Written(Parallel(ChangeBy(value, 10, 1), ChangeBy(value, 10, 1)), value, 0.5, 2),
            (std::vector<float>{10, 20}));
}

TEST(ValueTweens, RectanglesSwellAboutAnAnchorThatStaysOnItsLine) {
  const auto rect = Ref<Rect>::Create({0, 0, 10, 10});
  const glm::vec2 lowerRight(1, 0);
  double time = 0.5;
  ChangeTo(rect, Rect{10, 20, 30, 10}, 1, lowerRight)(time);
  EXPECT_EQ(rect.Value(), (Rect{5, 10, 20, 10}));
  time = 0.5;
  rect.SetValue({0, 0, 10, 10});
  ChangeTo(rect, Rect{10, 20, 30, 10}, 1, lowerRight, [](double) { return 1.5; })(time);
  EXPECT_EQ(rect.Value(), (Rect{0, 20, 40, 10}));
}

TEST(ValueTweens, WholeNumbersKeepTheirFractionsBetweenSteps) {
  const auto value = Ref<int>::Create(0);
  EXPECT_EQ(Written(ChangeTo(value, 3, 1), value, 0.25, 4), (std::vector<int>{1, 2, 2, 3}));
  value.SetValue(0);
  EXPECT_EQ(Written(ChangeTo(value, -3, 1), value, 0.5, 2), (std::vector<int>{-2, -3}));
  value.SetValue(10);
  EXPECT_EQ(Written(ChangeBy(value, 1, 1), value, 0.25, 4), (std::vector<int>{10, 11, 11, 11}));
}

TEST(TransformTweens, TurnBothWaysAndAddUp) {
  const auto angle = Ref<float>::Create(350);
  RunFor(RotateTo(angle, 10, 1), 1);
  EXPECT_FLOAT_EQ(angle.Value(), 370);

  // A card turned by +180 passes its one edge, one turned by -180 the other.
  const auto turn = [](float degrees) {
    const auto rotation = Ref<glm::quat>::Create(glm::identity<glm::quat>());
    const CommandDelegate command = RotateBy(rotation, FromEulerAngles({0, degrees, 0}), 1);
    double half = 0.5;
    command(half);
    return ToEulerAngles(rotation.Value()).y;
  };
  EXPECT_NEAR(turn(180), 90, 0.1);
  EXPECT_NEAR(turn(-180), 270, 0.1);

  const auto scale = Ref<float>::Create(1);
  RunFor(Parallel(ScaleBy(scale, 2, 1), ScaleBy(scale, 2, 1)), 1);
  EXPECT_NEAR(scale.Value(), 4, 1e-4);
  RunFor(ScaleBy(scale, 0, 1, Ease::CeilStep()), 1);
  EXPECT_EQ(scale.Value(), 0);
}

TEST(TransformTweens, SurviveTheEndOfTheirTarget) {
  Engine engine;
  SceneObject& object = engine.CreateObject("card");
  const CommandDelegate move = MoveTo(object, {4, 0, 0}, 1);
  double time = 0.5;
  move(time);
  EXPECT_EQ(object.Position().x, 2);
  object.Destroy();
  engine.Step(0.1);
  time = 1;
  EXPECT_TRUE(move(time));
  EXPECT_THROW(MoveTo(Handle<SceneObject>(), glm::vec3(0), 1), ArgumentNullError);
}

TEST(Shakes, ComeBackToWhereTheyBegan) {
  const auto scale = Ref<glm::vec2>::Create({2, 3});
  const CommandDelegate squash = SquashAndStretch(scale, 0.2f, 1);
  for (int i = 0; i < 9; ++i) {
    double time = 0.1;
    squash(time);
    EXPECT_NEAR(scale.Value().x * scale.Value().y, 6, 1e-4);
  }
  RunFor(squash, 1);
  EXPECT_EQ(scale.Value(), glm::vec2(2, 3));

  const auto place = Ref<glm::vec2>::Create({1, 1});
  const CommandDelegate shake = Shake(place, {1, 0}, 0.5);
  double time = 0.06;
  shake(time);
  EXPECT_EQ(place.Value().y, 1);
  RunFor(shake, 0.5);
  EXPECT_EQ(place.Value(), glm::vec2(1, 1));
  EXPECT_THROW(Shake(place, {1, 0}, 0), ArgumentOutOfRangeError);

  const auto zoom = Ref<float>::Create(5);
  EXPECT_FLOAT_EQ(Written(ShakeBy(zoom, 5, false), zoom, 1 / 60.0, 3)[2], 6.25f);
}

TEST(Curves, ThrowsLandWhereAndWhenTheyShould) {
  const ThrowTimes times = GetDurationForPhysicsThrow(0, -5, 10, 10);
  EXPECT_FLOAT_EQ(times.Total, 1 + std::sqrt(2.0f));
  const auto y = Ref<float>::Create(0);
  const CommandDelegate thrown = PhysicsThrowY(y, 0, 0, 10, 10);
  double time = 1;
  thrown(time);
  EXPECT_FLOAT_EQ(y.Value(), 5);
  time = 1.5;
  EXPECT_TRUE(thrown(time));
  EXPECT_NEAR(time, 0.5, 1e-6);
  EXPECT_NEAR(y.Value(), 0, 1e-5);
}

TEST(Curves, ArcsMoveTheirObjectToTheEnd) {
  Engine engine;
  SceneObject& object = engine.CreateObject("reward");
  RunFor(MoveOnCurve(object, {10, 2, 0}, 1), 1.01);
  EXPECT_LT(glm::length(object.Position() - glm::vec3(10, 2, 0)), 1e-3f);
  RunFor(MoveByRewardArc(object, {2, 3, 5}, 1), 1.01);
  EXPECT_LT(glm::length(object.Position() - glm::vec3(12, 5, 0)), 1e-3f);
}

TEST(CommandBehaviour, TicksQueuesAndRoutinesOnceAFrame) {
  Engine engine;
  SceneObject& object = engine.CreateObject("host");
  int steps = 0;
  const auto count = Do([&] { ++steps; });
  const auto queue = Queue(object, {WaitForFrames(2), count});
  engine.Step(0.1);
  EXPECT_EQ(object.GetBelow<CommandBehaviour>(), &object.GetOrAdd<CommandBehaviour>());
  engine.Step(0.1);
  EXPECT_EQ(steps, 0);
  engine.Step(0.1);
  EXPECT_EQ(steps, 1);
  EXPECT_TRUE(queue->IsDone());

  engine.SetTimeScale(0);
  Component& host = *object.Get<CommandBehaviour>();
  const RoutineHandle scaled = RunOn(Sequence(WaitForSeconds(0.15), count), host);
  const RoutineHandle unscaled = RunOnUnscaled(Sequence(WaitForSeconds(0.15), count), host);
  for (int i = 0; i < 4; ++i) engine.Step(0.1);
  EXPECT_EQ(steps, 2);
  EXPECT_TRUE(scaled.IsRunning());
  EXPECT_FALSE(unscaled.IsRunning());
}
