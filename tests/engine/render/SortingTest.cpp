#include <gtest/gtest.h>

#include "base/Log.h"
#include "engine/render/DrawSystem.h"
#include "engine/render/SpriteRenderer.h"

using namespace Quorvel;

namespace {

struct Node {
  std::string Name, Parent;
  int Order = 0;
  float Depth = 0;
  std::string SortingLayer = "Default", Layer = "Default";
  enum { Picture, Group, FreeGroup } Kind = Picture;
};

struct SortingCase {
  std::string What;
  std::vector<Node> Nodes;
  std::string Expected;
};

std::string DrawnNames(DrawSystem& system) {
  std::string names;
  for (const DrawnItem& item : system.Order()) names += item.What->Object().Name() + ' ';
  return names;
}

Camera& AddCamera(Engine& engine) { return engine.CreateObject("camera").Add<Camera>(); }

}  // namespace

TEST(Sorting, PutsWhatIsNearerOrHigherOnTop) {
  const SortingCase cases[] = {
      {"hierarchy decides between equals", {{"a"}, {"b"}, {"c", "a"}}, "a c b "},
      {"nearer ones later", {{"a", "", 0, -1}, {"b"}, {"c", "", 0, 1}}, "c b a "},
      {"depths within 1/1024 are equal", {{"a", "", 0, -0.0002f}, {"b"}}, "a b "},
      {"order before depth", {{"a", "", 1, 5}, {"b", "", -1, -5}, {"c", "", 0}}, "b c a "},
      {"layer before order", {{"a", "", 0, 0, "Top"}, {"b", "", 30000}}, "b a "},
      {"a group is one unit at its own place",
       {{"g", "", 1, 0, "Default", "Default", Node::Group},
        {"x", "g", 99},
        {"y", "g", -99},
        {"b", "", 0},
        {"c", "", 2}},
       "b y g x c "},
      {"inside a group depth does not count",
       {{"g", "", 0, 0, "Default", "Default", Node::Group}, {"x", "g", 0, -5}, {"y", "g", 0, 5}},
       "g x y "},
      {"a group inside a group sorts only there",
       {{"g", "", 0, 0, "Default", "Default", Node::Group},
        {"h", "g", 500, 0, "Top", "Default", Node::Group},
        {"x", "h"},
        {"b", "", 1}},
       "g h x b "},
      {"unless it is free",
       {{"g", "", 0, 0, "Default", "Default", Node::Group},
        {"h", "g", 500, 0, "Default", "Default", Node::FreeGroup},
        {"x", "h"},
        {"y", "g"},
        {"b", "", 1}},
       "g y b h x "},
  };
  for (const SortingCase& test : cases) {
    Engine engine;
    AddCamera(engine);
    for (const Node& node : test.Nodes) {
      SceneObject* parent = node.Parent.empty() ? nullptr : engine.FindScene("Main")->Find(node.Parent);
      if (!parent && !node.Parent.empty()) parent = engine.FindScene("Main")->Find("g/" + node.Parent);
      SceneObject& object = engine.CreateObject(node.Name, parent);
      object.SetLocalPosition({0, 0, node.Depth});
      if (node.Kind != Node::Picture) {
        SortingGroup& group = object.Add<SortingGroup>();
        group.SetSorting({node.SortingLayer, node.Order});
        group.SetFree(node.Kind == Node::FreeGroup);
        object.Add<TapArea>();
      } else {
        object.Add<TapArea>().SetSorting({node.SortingLayer, node.Order});
      }
    }
    engine.Step(0);
    EXPECT_EQ(DrawnNames(engine.System<DrawSystem>()), test.Expected) << test.What;
  }
}

TEST(Sorting, CamerasDrawTheirLayersOverOneAnother) {
  Engine engine;
  AddCamera(engine).SetLayers({"Default"});
  Camera& overlay = AddCamera(engine);
  overlay.SetLayers({"FTUE"});
  overlay.SetOrder(1);
  SceneObject& card = engine.CreateObject("card");
  card.Add<TapArea>().SetOrder(-10);
  engine.CreateObject("shade").Add<TapArea>().SetOrder(100);
  auto& system = engine.System<DrawSystem>();
  EXPECT_EQ(DrawnNames(system), "card shade ");
  card.SetLayer("FTUE");
  EXPECT_EQ(DrawnNames(system), "shade card ");
  EXPECT_EQ(system.Order().back().Through, &overlay);
  card.Destroy();
  EXPECT_EQ(DrawnNames(system), "shade ");
}

TEST(Cameras, FindTheSamePointInEverySpace) {
  Engine engine;
  engine.System<DrawSystem>().SetViewSize({400, 200});
  Camera& camera = AddCamera(engine);
  camera.SetSize(5);
  camera.SetViewport({0.5f, 0, 0.5f, 1});  // the right half: 10 x 10 units
  camera.Object().SetPosition({1, 2, -10});
  const glm::vec3 corner = camera.ScreenToWorld({400, 0}, 10);
  EXPECT_LT(glm::distance(corner, {6, 7, 0}), 1e-4f);
  EXPECT_LT(glm::distance(camera.WorldToScreen(corner), {400, 0}), 1e-3f);
  EXPECT_LT(glm::distance(camera.WorldToViewport(corner), {1, 1, 10}), 1e-4f);

  // A card turned about y is hit where it is seen.
  SceneObject& card = engine.CreateObject("card");
  TapArea& area = card.Add<TapArea>();
  area.SetBox({0, 0}, {2, 2});
  card.SetPosition({1, 2, 0});
  card.SetLocalEulerAngles({0, 60, 0});
  const auto hits = [&](float right) {
    const auto point = camera.PointOn(card, camera.WorldToScreen({1 + right, 2, 0}));
    return point && area.IsHit(*point);
  };
  EXPECT_TRUE(hits(0.49f));
  EXPECT_FALSE(hits(0.51f));
  card.SetLocalEulerAngles({0, 90, 0});
  EXPECT_FALSE(hits(0));
}
