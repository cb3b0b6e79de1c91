#include <gtest/gtest.h>

#include "engine/input/InputSystem.h"
#include "engine/render/DrawSystem.h"
#include "tests/kit/TemplateFolder.h"
#include "tests/kit/UiScene.h"
#include "tests/view/Fakes.h"
#include "view/helpers/AnimationHelper.h"
#include "view/helpers/AnimProxy.h"
#include "view/helpers/DragAdjustment.h"
#include "view/helpers/RenderTextureEffect.h"

using namespace Quorvel;

namespace {

class Counter : public Component {
  COMPONENT_BODY(Counter)
 public:
  void OnFirst() { Calls += 'a'; }
  void OnLast() { Calls += 'z'; }
  std::string Calls;
};
COMPONENT(Counter, Component, METHODS(OnFirst, OnLast))

}  // namespace

TEST(AnimationHelper, DoesWhatClipsAskFor) {
  View::SoundLog heard;
  TemplateFolder assets;
  assets.Write("clips/Figure", R"({ "states": { "Wait": {}, "Wave": { "frames": 30 } } })");
  assets.Write("clips/Show", R"({ "states": { "Show": { "frames": 10, "calls": [
      [1, "PlaySoundEffectIndex2", "Stars"], [2, "PlayFireSoundEffect", "Undo"],
      [3, "PlayLoopedSoundEffect", "BGPlayerTap:90"], [4, "CallAttachedEvent", -3], [5, "CallAttachedEvent", 9],
      [6, "SkeletonSingle", { "skeleton": 1, "animation": "Wave" }],
      [7, "SkeletonLoop", { "skeleton": 2, "animation": "Wave" }] ] } } })");
  assets.Write("templates/Popup", R"({ "class": "Counter", "animator": "Show",
      "with": { "AnimationHelper": { "events": [["OnFirst"], [], ["OnLast", "OnFirst"]] } },
      "children": [ { "name": "skeletons", "children": [
        { "name": "bird", "with": { "SkeletalAnimation": { "controller": "Figure" } } },
        { "name": "cat", "active": false, "with": { "SkeletalAnimation": { "controller": "Figure" } } } ] } ] })");
  SceneObject& popup = *Instantiate("Popup");
  for (int i = 0; i < 12; ++i) assets.World.Step(1.0 / 60);
  EXPECT_EQ(heard.Sounds, (std::vector<std::string>{"Stars 2", "Undo", "BGPlayerTap 0 1.5"}));
  EXPECT_EQ(popup.Get<Counter>()->Calls, "aza");
  auto& cat = *popup.Find("skeletons/cat")->Get<SkeletalAnimation>();
  EXPECT_TRUE(cat.Object().IsActive());
  EXPECT_EQ(cat.Current(0), "Wave");
}

// The authored way leads from (0, 0) to `End`, and stands at `Point`, half of the way up its straight line.
TEST(AnimProxy, BendsAMotionBetweenOtherPoints) {
  struct Case {
    glm::vec2 End, Point;
    float ScaleY;
    glm::vec2 Place;
  };
  for (const Case& one : {Case{{10, 0}, {5, 2}, 1, {10, 7}}, Case{{10, 0}, {5, 2}, 0, {10, 5}},
                          Case{{0, 10}, {0, 5}, 1, {10, 5}}}) {
    TemplateFolder assets;
    assets.Write("clips/Way", fmt::format(R"({{ "states": {{ "Way": {{ "frames": 600, "move": {{ ".": {{
        "x": {}, "y": {}, "relativeY": 0.5 }} }} }} }} }})",
                                          one.Point.x, one.Point.y));
    assets.Write("templates/Way", fmt::format(R"({{ "class": "AnimProxy", "animator": "Way",
        "set": {{ "end": [{}, {}], "translatedObject": "coin" }}, "children": [ {{ "name": "coin" }} ] }})",
                                              one.End.x, one.End.y));
    SceneObject& way = *Instantiate("Way");
    way.Get<AnimProxy>()->SetTarget({20, 10}, {}, one.ScaleY);
    for (int i = 0; i < 2; ++i) assets.World.Step(1.0 / 60);
    EXPECT_EQ(glm::vec2(way.Child(0).Position()), one.Place) << one.ScaleY;
  }
}

TEST(DragAdjustment, MakesTheThresholdAPartOfTheScreensWidth) {
  UiScene scene;
  scene.Screen.Add<DragAdjustment>();
  scene.StepFrames(4);
  EXPECT_EQ(scene.World.System<InputSystem>().DragThreshold(), 24);  // 2 % of 1242
}

TEST(AnimationHelper, ShakesLeaveTheSizeAsItWas) {
  Engine engine;
  SceneObject& object = engine.CreateObject("shaken");
  auto& helper = object.Add<AnimationHelper>();
  const auto shakeFor = [&](int frames) {
    helper.ShakeTransform();
    for (int i = 0; i < frames; ++i) engine.Step(1.0 / 60);
  };
  shakeFor(2);
  EXPECT_NE(object.LocalScale().x, 1);
  shakeFor(60);
  EXPECT_EQ(object.LocalScale().x, 1) << "after two at once";
  shakeFor(2);
  object.SetActive(false);
  EXPECT_EQ(object.LocalScale().x, 1) << "after it was hidden midway";
}

// The texture's own camera lies before the main one here, and stays when scenes change.
TEST(RenderTextureEffect, FollowsTheMainCameraOfEachScene) {
  TemplateFolder assets;
  Engine& engine = assets.World;
  engine.LoadScene("Game");
  engine.SetActiveScene("Game");
  assets.Write("templates/Copy", R"({ "class": "RenderTextureEffect",
      "set": { "targetSize": [64, 32], "cullingMask": ["Top"] }, "with": { "Camera": {} } })");
  RenderTextureEffect& copy = *Instantiate("Copy")->Get<RenderTextureEffect>();
  engine.KeepAcrossScenes(copy.Object());
  const auto expectToFollow = [&](SceneObject& eye, float size) {
    eye.Add<Camera>().SetSize(size);
    eye.SetPosition({size, 1, -10});
    eye.Get<Camera>()->SetAspect(0.75f);
    for (int i = 0; i < 2; ++i) engine.Step(1.0 / 60);
    EXPECT_EQ(copy.Object().Position(), eye.Position());
    EXPECT_EQ(copy.Cam().Size(), size);
    EXPECT_EQ(copy.Cam().Aspect(), 0.75f) << "the same part of the world, whatever the texture's shape";
  };
  expectToFollow(engine.CreateObject("eye"), 4);
  EXPECT_EQ(copy.Cam().Target(), copy.TargetTexture());
  EXPECT_FALSE(copy.Cam().Sees("Default"));
  const auto pose = copy.Object().PoseVersion();
  engine.Step(1.0 / 60);
  EXPECT_EQ(copy.Object().PoseVersion(), pose) << "what rests is not drawn anew";

  SceneObject& menu = engine.LoadScene("Menu");
  engine.SetActiveScene("Menu");
  engine.UnloadScene("Game");
  expectToFollow(engine.CreateObject("eye", &menu), 7);
}
