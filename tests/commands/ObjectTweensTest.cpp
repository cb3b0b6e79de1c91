#include <gtest/gtest.h>

#include "commands/ColorTweens.h"
#include "commands/more/PropertyRefs.h"
#include "commands/RectTweens.h"
#include "engine/Engine.h"

using namespace Quorvel;
using namespace Quorvel::Commands;

namespace {

void Tick(const CommandDelegate& command, double time) { command(time); }

}  // namespace

TEST(ColorTweens, FadeOneChannelAndOneRendererAlone) {
  Engine engine;
  auto& picture = engine.CreateObject("picture").Add<SpriteRenderer>();
  const Handle<SpriteRenderer> handle = picture;
  const CommandDelegate fade = AlphaTo(handle, 0, 1);
  picture.SetTint({1, 0.2f, 0.3f, 1});
  Tick(fade, 0.5);
  EXPECT_EQ(picture.Tint(), (Color{1, 0.2f, 0.3f, 0.5f}));

  auto& other = engine.CreateObject("other").Add<SpriteRenderer>();
  Tick(AlphaTo(Handle<SceneObject>(picture.Object()), 0.25f, 0), 0);
  EXPECT_EQ(picture.OwnMaterial()->GetColor().A, 0.25f);
  EXPECT_EQ(other.OwnMaterial()->GetColor().A, 1);
  EXPECT_THROW(AlphaTo(Handle<CanvasGroup>(), 0, 1), ArgumentNullError);
  EXPECT_THROW(ToFloatPropertyRef(picture.OwnMaterial(), "_Colour"), InvalidOperationError);
}

TEST(ColorTweens, TintsStayBetweenTheirEndsAndAlphasDoNot) {
  const auto color = Ref<Color>::Create({0, 0, 0, 0});
  const CommandEase beyond = [](double) { return 1.5; };
  Tick(TintTo(color, {1, 1, 1, 1}, 1, beyond), 0.5);
  EXPECT_EQ(color.Value().R, 1);
  color.SetValue({0, 0, 0, 0});
  Tick(AlphaTo(color, 1, 1, beyond), 0.5);
  EXPECT_EQ(color.Value().A, 1.5f);

  const auto bytes = Ref<ByteColor>::Create({10, 0, 0, 100});
  const CommandDelegate creep = AlphaBy(bytes, 51, 1);
  for (int i = 0; i < 60; ++i) Tick(creep, 1 / 60.0);
  EXPECT_EQ(bytes.Value().A, 100);  // each tick's part of a step is dropped
  Tick(AlphaTo(bytes, 255, 0), 0);
  Tick(TintBy(bytes, {5, 0, 0, 0}, 0), 0);
  EXPECT_EQ(bytes.Value(), (ByteColor{15, 0, 0, 255}));
  Tick(TintTo(bytes, {25, 0, 100, 255}, 1), 0.5);
  EXPECT_EQ(bytes.Value(), (ByteColor{20, 0, 50, 255}));
}

TEST(RectRefs, ReadOffsetsAndWriteInsets) {
  Engine engine;
  SceneObject& parent = engine.CreateObject("parent");
  parent.Add<UiRect>().SetSize({400, 300});
  UiRect& rect = engine.CreateObject("rect", &parent).Add<UiRect>();
  rect.SetSize({100, 50});
  const Ref<float> right = ToEdgeInsetRef(rect, Edge::Right);
  right.SetValue(30);
  EXPECT_EQ(right.Value(), -30);
  EXPECT_EQ(rect.Size(), glm::vec2(100, 50));
  ToTopRightRef(rect).SetValue({10, 20});
  EXPECT_EQ(rect.OffsetMax(), glm::vec2(-10, -20));
  Tick(MoveToSeparateEase(rect, {5, 6}, 0), 0);
  EXPECT_EQ(rect.AnchoredPosition(), glm::vec2(5, 6));
  Tick(ScaleTo(Handle<UiRect>(rect), glm::vec2(2), 0), 0);
  EXPECT_EQ(rect.Object().LocalScale(), glm::vec3(2, 2, 0));
}
