#include <gtest/gtest.h>

#include "commands/extension/RectTransformExtensions.h"
#include "commands/extension/SceneObjectExtension.h"
#include "commands/more/ParticleSystemExtension.h"
#include "commands/more/SceneTree.h"
#include "commands/more/SpriteRendererExtension.h"
#include "commands/more/TransformExtension.h"

using namespace Quorvel;

namespace {

std::string Names(const SceneObject& parent) {
  std::string names;
  for (const SceneObject& child : Extension::GetChildren(parent)) names += child.Name();
  return names;
}

SpriteRef PlainSprite(const glm::vec2& size, const glm::vec2& pivot = glm::vec2(0.5f)) {
  auto sprite = std::make_shared<Sprite>();
  sprite->Size = size;
  sprite->Pivot = pivot;
  return sprite;
}

}  // namespace

TEST(TransformExtension, ChangesOnlyWhatIsNamed) {
  Engine engine;
  SceneObject& parent = engine.CreateObject("a");
  SceneObject& object = Extension::AddChild(Extension::AddChild(parent, "b"), "c");
  parent.SetPosition({10, 0, 0});
  Extension::SetLocalXY(object, 1, 2);
  Extension::SetZ(object, glm::vec3(7, 8, 3));
  Extension::AddX(object, 4);
  EXPECT_EQ(object.Position(), glm::vec3(15, 2, 3));
  Extension::SetLocalEulerY(object, 180);
  Extension::SetLocalScaleX(object, 2);
  EXPECT_NEAR(object.LocalEulerAngles().y, 180, 1e-3);
  EXPECT_EQ(object.LocalScale(), glm::vec3(2, 1, 1));
  EXPECT_EQ(Extension::GetSceneObjectDepth(object), "a/b/c");
  Extension::Reset(object);
  EXPECT_EQ(object.Position(), glm::vec3(10, 0, 0));
}

TEST(SceneObjectExtension, FindsDepthFirstSortsAndClears) {
  Engine engine;
  SceneObject& root = engine.CreateObject("root");
  SceneObject& a = Extension::AddChild(root, "a");
  SceneObject& inner = Extension::AddChild(a, "x");
  SceneObject& outer = Extension::AddChild(root, "x");
  EXPECT_EQ(Extension::GetChild(root, "x"), &outer);
  EXPECT_EQ(Extension::GetChild(root, "x", true), &inner);
  EXPECT_EQ(Extension::GetParent(inner, "root"), &root);

  Extension::AddChild(root, "b").SetActive(false);
  Extension::SortChildren(
      root, [](const SceneObject& one, const SceneObject& two) { return one.Name() > two.Name(); });
  EXPECT_EQ(Names(root), "xba");

  EXPECT_EQ(Extension::SetLayer(a, "Guide", true).size(), 2u);
  EXPECT_EQ(inner.Layer(), "Guide");

  outer.SetActive(false);
  Extension::CreateOrClearChild(root, "x");
  EXPECT_EQ(Names(root), "bax") << "a sleeping one goes, too";
  Extension::ClearChildren(root);
  EXPECT_EQ(Names(root), "b") << "what sleeps is left alone";
  Extension::DestroyChildren(root);
  EXPECT_EQ(root.ChildCount(), 0u);
}

TEST(SceneObjectExtension, DestroysComponentsAtTheEndOfTheFrame) {
  Engine engine;
  SceneObject& object = engine.CreateObject("object");
  object.Add<UiRect>();
  const Handle<SpriteRenderer> picture = object.Add<SpriteRenderer>();
  Extension::ClearComponents(object);
  EXPECT_TRUE(picture);
  engine.Step(0.016);
  EXPECT_FALSE(picture);
  EXPECT_FALSE(Extension::HasComponent<SpriteRenderer>(object));
  EXPECT_TRUE(Extension::HasComponent<UiRect>(object)) << "it places the object";
}

TEST(SpriteRendererExtension, SizesAndPlacesByPixels) {
  Engine engine;
  SpriteRenderer& renderer = engine.CreateObject("picture").Add<SpriteRenderer>();
  renderer.SetSprite(PlainSprite({100, 50}));
  Extension::SetSize(renderer, 200, 100);
  EXPECT_EQ(renderer.Object().LocalScale(), glm::vec3(2, 2, 0));
  // 2 units wide and 1 high: its lower left corner lies at the place.
  Extension::SetLocalPositionWithPivot(renderer, {1, 1, 5}, {0, 0});
  EXPECT_EQ(renderer.Object().LocalPosition(), glm::vec3(2, 1.5f, 5));
  Extension::SetBounds(renderer, {0, 0}, {4, 1});
  EXPECT_EQ(renderer.Object().LocalScale(), glm::vec3(4, 2, 0));
  EXPECT_EQ(renderer.Object().Position(), glm::vec3(2, 0.5f, 0));
}

TEST(RectTransformExtensions, CountEdgesInwards) {
  Engine engine;
  UiRect& parent = engine.CreateObject("parent").Add<UiRect>();
  parent.SetSize(glm::vec2(200, 100));
  UiRect& rect = engine.CreateObject("rect", &parent.Object()).Add<UiRect>();
  rect.Fill();
  Extension::SetAnchors(rect, {10, 20, 30, 40});
  EXPECT_EQ(rect.OffsetMin(), glm::vec2(10, 20));
  EXPECT_EQ(rect.OffsetMax(), glm::vec2(-30, -40));

  UiImage& meter = rect.Object().Add<UiImage>();
  rect.Fill();
  for (const float fill : {0.0f, 0.25f, 1.0f}) {
    meter.SetFillAmount(fill);
    EXPECT_NEAR(Extension::GetMeterBarEdgePosition(meter).x, -100 + 200 * fill, 1e-3);
  }
  meter.SetSprite(PlainSprite({10, 10}, {0, 1}));
  Extension::SetNativePivot(meter);
  EXPECT_EQ(rect.Pivot(), glm::vec2(0, 1));
}

TEST(ParticleSystemExtension, FliesParticlesUntilTheLastHasGone) {
  Engine engine;
  ParticleSystem& system = engine.CreateObject("gold").Add<ParticleSystem>();
  SceneObject& target = engine.CreateObject("counter");
  target.SetPosition({8, 4, 0});
  system.Emits = false;
  system.Lifetime = 0.5f;
  const CommandDelegate fly = Extension::MoveParticlesToTargetBezier4(system, target, {0, 4, 0}, {4, 4, 0});
  const auto tick = [&] {
    engine.Step(0.1);
    double time = 0.1;
    return fly(time);
  };
  EXPECT_FALSE(tick()) << "it waits for the first particle";
  system.Emit(3);
  for (int i = 0; i < 4; ++i) ASSERT_FALSE(tick());
  ASSERT_EQ(system.Count(), 3);
  EXPECT_GT(system.Particles()[0].Position.x, 3) << "near the counter by now";
  int more = 0;
  while (!tick()) ASSERT_LT(++more, 4);
}
