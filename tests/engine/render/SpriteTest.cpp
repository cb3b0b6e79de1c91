#include <gtest/gtest.h>

#include "base/Files.h"
#include "base/Log.h"
#include "base/Records.h"
#include "engine/render/DrawSystem.h"
#include "engine/render/LineRenderer.h"
#include "engine/render/SpriteLibrary.h"
#include "engine/render/SpriteRenderer.h"
#include "tests/kit/Complaints.h"

using namespace Quorvel;

namespace {

Sprite PanelSprite() {  // 10 pixels wide borders around a middle of 20
  Sprite sprite;
  sprite.Size = {40, 40};
  sprite.Border = glm::vec4(10);
  return sprite;
}

// The area that was covered, and how much of the texture was seen, both as sums over triangles.
std::pair<float, float> Areas(const DrawList& list) {
  float covered = 0, seen = 0;
  const auto cross = [](glm::vec2 a, glm::vec2 b, glm::vec2 c) {
    return std::abs((b.x - a.x) * (c.y - a.y) - (c.x - a.x) * (b.y - a.y)) / 2;
  };
  for (std::size_t i = 0; i < list.Indices().size(); i += 3) {
    const DrawVertex* corners[3];
    for (std::size_t k = 0; k < 3; ++k) corners[k] = &list.Vertices()[list.Indices()[i + k]];
    covered += cross(corners[0]->Position, corners[1]->Position, corners[2]->Position);
    seen += cross(corners[0]->Uv, corners[1]->Uv, corners[2]->Uv);
  }
  return {covered, seen};
}

}  // namespace

TEST(SpriteShapes, CoverTheirBoxAndShowTheirPartOfThePicture) {
  using enum SpriteMode;
  using enum FillMethod;
  using enum FillOrigin;
  struct Case {
    SpriteShape Shape;
    std::size_t Quads;  // 0: not made of quads
    float Covered, Seen;
  };
  // Over a box of 100 x 60.
  const Case cases[] = {
      {{Simple}, 1, 6000, 1},
      {{Sliced}, 9, 6000, 1},
      {{.Mode = Sliced, .ShowsMiddle = false}, 8, 6000 - 80 * 40, 0.75f},
      // The middle repeats 4 x 2 times, the sides 4 and 2 times.
      {{Tiled}, 4 + 2 * 4 + 2 * 2 + 8, 6000, 0.25f + 8 * 0.25f + 8 * 0.125f + 4 * 0.125f},
      // Cut from the nine slices: the left border and 15 / 80 of the middle.
      {{.Mode = Filled, .Method = Horizontal, .Amount = 0.25f}, 6, 1500, 0.25f + 0.5f * 15 / 80},
      {{.Mode = Filled, .Method = Vertical, .Origin = Top, .Amount = 0.5f}, 6, 3000, 0.5f},
      {{.Mode = Filled, .Method = Radial360, .Origin = Top, .Amount = 0.25f}, 0, 1500, 0.25f},
      {{.Mode = Filled, .Method = Radial180, .Origin = Bottom, .Amount = 0.5f}, 0, 3000, 0.5f},
      {{.Mode = Filled, .Method = Radial90, .Origin = Left, .Amount = 0.5f}, 0, 3000, 0.5f},
      {{.Mode = Filled, .Amount = 0}, 0, 0, 0},
  };
  for (const Case& test : cases) {
    DrawList list;
    DrawSprite(list, PanelSprite(), glm::mat4(1), {0, 0, 100, 60}, 1, 0xffffffff, 0, test.Shape);
    const auto [covered, seen] = Areas(list);
    const std::string what = fmt::format("{} {}", NameOf(test.Shape.Mode), NameOf(test.Shape.Method));
    EXPECT_NEAR(covered, test.Covered, 1) << what;
    EXPECT_NEAR(seen, test.Seen, 0.01) << what;
    if (test.Quads) {
      EXPECT_EQ(list.Vertices().size(), test.Quads * 4) << what;
    }
  }
  // A quarter from the top, clockwise, is the upper right one.
  DrawList list;
  DrawSprite(list, PanelSprite(), glm::mat4(1), {0, 0, 100, 60}, 1, 0xffffffff, 0,
             {.Mode = Filled, .Method = Radial360, .Origin = Top, .Amount = 0.25f});
  for (const DrawVertex& corner : list.Vertices()) {
    EXPECT_GE(corner.Position.x, 49.9f);
    EXPECT_GE(corner.Position.y, 29.9f);
  }
}

TEST(SpriteShapes, KeepTheShapeOfCornersThatFindNoRoom) {
  for (const glm::vec2 box : {glm::vec2(100, 10), glm::vec2(10, 100)}) {
    DrawList list;
    DrawSprite(list, PanelSprite(), glm::mat4(1), {0, 0, box.x, box.y}, 1, 0xffffffff, 0,
               {SpriteMode::Sliced});
    EXPECT_EQ(list.Vertices()[2].Position, glm::vec3(5, 5, 0)) << box.x;  // the lower left corner's inner end
  }
}

TEST(DrawLists, EndACallOnlyWhenTheyMust) {
  std::vector<TextureRef> textures;
  for (int i = 0; i < 5; ++i) {
    textures.push_back(std::make_shared<Texture>("t", Texture::Format::Color, 4, 4));
  }
  const std::array<DrawVertex, 4> quad{};
  DrawList list;
  const auto draw = [&](std::initializer_list<std::size_t> which) {
    for (const std::size_t texture : which) list.Quad(textures[texture], quad);
  };
  draw({0, 1, 2, 3, 0, 2});
  EXPECT_EQ(list.Calls().size(), 1u);
  draw({4, 0});  // a fifth texture
  EXPECT_EQ(list.Calls().size(), 2u);
  list.PushTint({1, 1, 1, 0.5f});
  draw({0});
  list.PopTint();
  EXPECT_EQ(list.Calls().size(), 2u);
  EXPECT_EQ(list.Vertices().back().Color, 0x80ffffffu);
  // A scroll view inside a scroll view cuts with one area: what both show.
  const int outer = list.AddClip(0, {glm::mat4(1)});
  list.Use(list.AddClip(outer, {glm::translate(glm::mat4(1), {-1, 0, 0})}), {});
  draw({0});
  const DrawList::ClipState& clip = list.Clips()[static_cast<std::size_t>(list.Calls().back().Clip)];
  EXPECT_EQ(clip.Count, 1);
  EXPECT_TRUE(clip.Areas[0].Contains({0.5f, 0, 0}));
  EXPECT_FALSE(clip.Areas[0].Contains({-0.5f, 0, 0}));
  EXPECT_FALSE(clip.Areas[0].Contains({1.5f, 0, 0}));
  for (int i = 0; i < 20000; ++i) list.Quad(textures[0], quad);  // more corners than 16 bits can name
  EXPECT_EQ(list.Calls().size(), 4u);
}

TEST(Lines, RepeatTheirPictureAndSurviveAnyPoints) {
  Engine engine;
  LineRenderer& line = engine.CreateObject("rope").Add<LineRenderer>();
  auto sprite = std::make_shared<Sprite>();
  sprite->Source = Texture::White();
  line.SetWidth(2, 2);
  line.SetPoints({{0, 0, 0}, {10, 0, 0}, {10, 10, 0}});
  line.SetSprite(sprite, 4);
  DrawList list;
  line.Draw(list);
  const auto [covered, seen] = Areas(list);
  EXPECT_NEAR(covered, 40, 0.01);  // 20 long, 2 wide; the mitred corner gives and takes
  EXPECT_NEAR(seen, 5, 0.01);

  const float none = std::numeric_limits<float>::quiet_NaN(), far = std::numeric_limits<float>::infinity();
  const std::vector<glm::vec3> odd[] = {{},
                                        {{1, 1, 0}},
                                        {{1, 1, 0}, {1, 1, 0}},
                                        {{0, 0, 0}, {none, 0, 0}},
                                        {{0, 0, 0}, {1, 0, 0}, {0, 0, 0}},
                                        {{0, 0, 0}, {far, 0, 0}}};
  for (const auto& points : odd) {
    line.SetPoints(points);
    list.Clear();
    line.Draw(list);
    EXPECT_LT(list.Vertices().size(), 20000u);
  }
}

TEST(SpriteLibrary, ShowsAPlaceholderAndReportsItOnce) {
  Engine engine;
  auto& library = engine.System<SpriteLibrary>();
  Complaints heard;
  const SpriteRef missing = library.Get("cards/nothing");
  EXPECT_TRUE(missing->IsPlaceholder);
  EXPECT_EQ(library.Get("cards/nothing"), missing);
  EXPECT_EQ(heard.TakeAll(), std::vector<std::string>{"there is no picture \"cards/nothing\""});
}

TEST(SpriteLibrary, FillsPicturesOfAtlasesThatComeLate) {
  Engine engine;
  auto& library = engine.System<SpriteLibrary>();
  std::vector<std::string> wanted;
  SpriteLibrary::AtlasCallback deliver;
  const Subscription listener = library.OnAtlasWanted.Subscribe([&](const std::string& atlas, auto callback) {
    wanted.push_back(atlas);
    deliver = callback;
  });
  SpriteRenderer& badge = engine.CreateObject("badge").Add<SpriteRenderer>();
  badge.SetSprite(library.Get("PU_Clubs[badge]"));
  library.Get("PU_Clubs[other]");
  EXPECT_EQ(wanted, std::vector<std::string>{"PU_Clubs"});
  deliver(nullptr);
  EXPECT_EQ(badge.Size().x, 0);
  auto atlas = std::make_shared<SpriteAtlas>();
  atlas->Sprites["badge"] = MakeSprite("badge", Picture(50, 50));
  Complaints heard;
  deliver(atlas);
  EXPECT_EQ(badge.Size().x, 0.5f);
  EXPECT_EQ(heard.TakeAll(), (std::vector<std::string>{"there is no picture \"PU_Clubs[other]\""}));
}

TEST(SpriteLibrary, RefusesDamagedManifests) {
  const auto folder = std::filesystem::temp_directory_path() / fmt::format("art-{}", ::getpid());
  const std::string atlas = R"("atlases": [{"file": "a.z", "width": 64, "height": 64}])";
  const std::pair<std::string, std::string> cases[] = {
      {"{", "line"},
      {R"({"atlases": [{"file": "../a.z", "width": 64, "height": 64}]})", "../a.z"},
      {R"({"atlases": [{"file": "a.z", "width": 1000000, "height": 64}]})", "impossible"},
      {"{" + atlas + R"(, "sprites": [{"name": "x", "atlas": 1}]})", "no atlas"},
      {"{" + atlas + R"(, "sprites": [{"name": "x", "area": [60, 0, 10, 10], "size": [10, 10]}]})",
       "outside"},
      {"{" + atlas + R"(, "sprites": [{"name": "x", "area": "all"}]})", "sprites"},
  };
  for (const auto& [text, reason] : cases) {
    ASSERT_TRUE(Files::Write(folder / "manifest.json", text));
    const auto loaded = SpriteLibrary::LoadPacked(folder);
    ASSERT_FALSE(loaded) << text;
    EXPECT_NE(loaded.error().find(reason), std::string::npos) << loaded.error();
  }
  std::filesystem::remove_all(folder);
}

TEST(Materials, KeepPropertiesByName) {
  Engine engine;
  std::shared_ptr<Material> material;
  Reading reading;
  ASSERT_TRUE(FromJson(*Json::Parse(R"({"_Color": "#ff000080", "_Glow": 3})"), material, reading));
  EXPECT_EQ(material->GetColor().R, 1);
  EXPECT_EQ(material->Int(Material::PropertyOf("_Glow")), 3);
  EXPECT_FALSE(material->Has("_Nothing"));
  EXPECT_EQ(ToJson(FromJson<std::shared_ptr<Material>>(ToJson(material))), ToJson(material));
  EXPECT_TRUE(FromJson(Json("grey"), material, reading));
  EXPECT_EQ(material->Float(Material::Saturation), 0);
  EXPECT_FALSE(FromJson(Json("nonsense"), material, reading));
}
