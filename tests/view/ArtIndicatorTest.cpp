#include <gtest/gtest.h>

#include "tests/kit/UiScene.h"
#include "view/ArtIndicator.h"

using namespace Quorvel;

TEST(ArtIndicator, ShowsTheCorridorAndOutlivesTheLevel) {
  UiScene scene;
  SceneObject& gauge = scene.Box("gauge", {0, 0}, {50, 400});
  gauge.SetActive(false);  // until its fields are bound
  auto& indicator = gauge.Add<View::ArtIndicator>();
  const auto bind = [&](std::string_view field, SceneObject& object) {
    void* self = &indicator;
    const FieldInfo* info = indicator.Class().FindField(field, self);
    *static_cast<Handle<UiRect>*>(info->In(self)) = UiRect::Of(object);
  };
  bind("fullHeight", gauge);
  for (const char* name : {"force", "target", "input", "output", "lowerBound", "upperBound"})
    bind(name, scene.Box(name, {0, 0}, {50, 4}, &gauge));
  gauge.SetActive(true);
  const auto height = [&](std::string_view name) {
    return UiRect::Of(*gauge.Find(name))->AnchoredPosition().y;
  };

  double cleared = 0.05, spent = 0;
  {
    ArtSystem system({.GetCurrentXDelegate = [] { return 5.0; },
                      .GetMaximumXDelegate = [] { return 10.0; },
                      .GetCurrentScoreDelegate = [&] { return spent; },
                      .GetCurrentValueDelegate = [&] { return cleared; },
                      .TargetScore = 100,
                      .TargetValue = 0.8,
                      .IsLowerBoundActive = true,
                      .IsUpperBoundActive = true,
                      .UpperBoundDeactivationScore = 100,
                      .ArtIndicator = &indicator});
    scene.StepFrames(1);
    EXPECT_FLOAT_EQ(height("target"), 320);
    EXPECT_FLOAT_EQ(height("output"), 160);
    EXPECT_FLOAT_EQ(height("lowerBound"), 40);
    EXPECT_FLOAT_EQ(height("upperBound"), 280);
    EXPECT_FLOAT_EQ(height("input"), 20);
    EXPECT_FLOAT_EQ(gauge.Find("force")->LocalEulerAngles().z, 270);  // helping
    cleared = 0.4;
    spent = 100;
    scene.StepFrames(1);
    EXPECT_FALSE(gauge.Find("force")->ActiveSelf());
    EXPECT_FALSE(gauge.Find("upperBound")->ActiveSelf());
  }
  cleared = 0.7;
  scene.StepFrames(1);
  EXPECT_FLOAT_EQ(height("input"), 160);  // as the level left it
}
