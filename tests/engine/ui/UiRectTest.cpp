#include <gtest/gtest.h>

#include "engine/template/Template.h"
#include "engine/ui/UiRect.h"

using namespace Quorvel;

namespace {

struct RectTest : testing::Test {
  UiRect& Make(std::string_view json, SceneObject* parent) {
    SceneObject& object = engine_.CreateObject("rect", parent);
    object.SetActive(false);
    UiRect& rect = object.Add<UiRect>();
    const Json document = Json::Parse(json).value();
    Reading reading;
    ReadRecord(UiRect::StaticClass(), &rect, document, reading);
    EXPECT_TRUE(reading.Problems.empty()) << fmt::format("{}", fmt::join(reading.Problems, "\n"));
    object.SetActive(true);
    return rect;
  }
  Engine engine_;
  UiRect& parent_ = Make(R"({"size": [1000, 2000]})", nullptr);
};

}  // namespace

TEST_F(RectTest, StandsWhereItsDocumentSays) {
  struct Case {
    std::string_view Json;
    Rect InParent;  // lower left corner from the parent's middle, size
  };
  const Case cases[] = {
      {R"({"anchor": "top", "pos": [0, -120], "size": [400, 90]})", {-200, 1000 - 120 - 45, 400, 90}},
      {R"({"anchor": "fill"})", {-500, -1000, 1000, 2000}},
      {R"({"anchor": "fill", "inset": [10, 20, 30, 40]})", {-490, -980, 960, 1940}},
      {R"({"anchor": "fillTop", "inset": 50, "size": [0, 100], "pivot": [0.5, 1]})", {-450, 900, 900, 100}},
      {R"({"anchor": [0.25, 0, 0.75, 0.5], "size": [-20, 0], "pivot": 0})", {-250, -1000, 480, 1000}},
      {R"({"anchor": [0.25, 1], "pos": [0, -50], "size": [100, 100]})", {-300, 900, 100, 100}},
  };
  for (const Case& c : cases) {
    const UiRect& rect = Make(c.Json, &parent_.Object());
    engine_.Step(0.1);
    const Rect local = rect.LocalRect();
    const glm::vec3 at = rect.Object().LocalPosition();
    EXPECT_EQ((Rect{local.X + at.x, local.Y + at.y, local.Width, local.Height}), c.InParent) << c.Json;
  }
}

TEST_F(RectTest, FollowsItsParentAndWhoeverMovesItsObject) {
  UiRect& rect = Make(R"({"anchor": "topRight", "pos": [-50, -50]})", &parent_.Object());
  engine_.Step(0.1);
  parent_.SetSize({600, 800});
  EXPECT_EQ(rect.Object().LocalPosition(), glm::vec3(250, 350, 0));
  rect.Object().SetLocalPosition({0, 0, -5});
  EXPECT_EQ(rect.AnchoredPosition3D(), glm::vec3(-300, -400, -5));
  parent_.SetSize({800, 800});
  EXPECT_EQ(rect.Object().LocalPosition(), glm::vec3(100, 0, -5));

  // In a parent of another size it stays where it was seen, although its local position is the same number.
  UiRect& other = Make(R"({"size": [100, 100]})", nullptr);
  engine_.Step(0.1);
  rect.Object().SetParent(&other.Object());
  engine_.Step(0.1);
  EXPECT_EQ(rect.Object().Position(), glm::vec3(100, 0, -5));
  rect.Object().SetParent(&parent_.Object(), false);
  EXPECT_EQ(rect.AnchoredPosition(), glm::vec2(50, -50));
  EXPECT_EQ(rect.Object().LocalPosition(), glm::vec3(450, 350, -5));
}

TEST_F(RectTest, FillsAParentThatWasResizedWhileItLayInAPool) {
  SceneObject& pool = Make(R"({"size": [100, 100]})", nullptr).Object();
  UiRect& rect = Make(R"({"anchor": "fill"})", &parent_.Object());
  engine_.Step(0.1);
  rect.Object().SetActive(false);
  rect.Object().SetParent(&pool);
  parent_.SetSize({1600, 900});
  engine_.Step(0.1);
  rect.Object().SetParent(&parent_.Object());
  rect.Object().SetActive(true);
  engine_.Step(0.1);
  EXPECT_EQ(rect.Size(), glm::vec2(1600, 900));
}

TEST_F(RectTest, OffsetsInsetsAndSizesAgree) {
  UiRect& rect = Make(R"({"anchor": "fill", "pivot": [0.25, 0.5]})", &parent_.Object());
  rect.SetOffsetMin({10, 20});
  rect.SetOffsetMax({-30, -40});
  EXPECT_EQ(rect.Size(), glm::vec2(960, 1940));
  EXPECT_EQ(rect.OffsetMin(), glm::vec2(10, 20));
  rect.SetSize(0, 500);
  EXPECT_EQ(rect.Size(), glm::vec2(500, 1940));
  rect.SetInset(Edge::Right, 25, 300);
  EXPECT_EQ(rect.OffsetMax().x, -25);
  EXPECT_EQ(rect.AnchorMin(), glm::vec2(1, 0));
  EXPECT_EQ(rect.Size(), glm::vec2(300, 1940));
  EXPECT_EQ(rect.WorldCorners()[2].x, 475);
}

TEST_F(RectTest, CopiesKeepTheirPlaceEvenWhileAsleep) {
  UiRect& rect = Make(R"({"anchor": "top", "pos": [0, -100]})", &parent_.Object());
  engine_.Step(0.1);
  rect.Object().SetActive(false);
  SceneObject& copy = Clone(rect.Object(), &parent_.Object());
  EXPECT_EQ(copy.LocalPosition(), glm::vec3(0, 900, 0));
  copy.SetPosition({1, 2, 3});
  copy.SetActive(true);
  engine_.Step(0.1);
  EXPECT_EQ(copy.Position(), glm::vec3(1, 2, 3));
}
