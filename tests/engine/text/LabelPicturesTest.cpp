#include <gtest/gtest.h>

#include "engine/render/DrawSystem.h"
#include "engine/text/Label.h"
#include "tests/kit/Easel.h"
#include "tests/kit/PackedFolder.h"

using namespace Quorvel;

namespace {

constexpr glm::ivec2 Size(1242, 1500);

struct Sheet {
  Engine World{{.Packed = PackedFolder}};
  Easel View{World, Size};
  Camera& Eye = World.CreateObject("camera").Add<Camera>();

  explicit Sheet(std::string_view background) {
    Eye.SetSize(Size.y / 200.0f);
    Eye.SetBackground(Color::From(background));
    World.System<FontBook>().SetGlyphsPerFrame(100000);
  }
  // Pixels from the top left of the picture.
  Label& Write(std::string text, const std::string& style, glm::vec2 at, float size = 0) {
    Label& label = World.CreateObject("label").Add<Label>();
    label.SetText(std::move(text));
    label.SetStyle(style);
    label.SetSize(size);
    label.SetAlign(TextAlign::Left, VerticalAlign::Middle);
    label.Object().SetPosition({(at.x - Size.x / 2.0f) / 100, (Size.y / 2.0f - at.y) / 100, 0});
    return label;
  }
  Picture Take(const std::string& name) { return View.Take("text-" + name); }
};

// How many pixels around a line differ from its left neighbour.
int Edges(const Picture& picture, int y) {
  int edges = 0;
  for (int x = 1; x < picture.Width; ++x) {
    edges += std::abs(picture.At(x, y)[1] - picture.At(x - 1, y)[1]) > 24;
  }
  return edges;
}

}  // namespace

TEST(LabelPictures, EveryStyleCanBeReadOnDarkOrOnPaper) {
  std::map<std::string, int> edges;
  for (const char* ground : {"dusk", "cream"}) {
    Sheet sheet(ground);
    float y = 10;
    int column = 0;
    std::vector<std::pair<std::string, int>> rows;
    for (const std::string& name : sheet.World.System<StyleBook>().Names()) {
      if (name.contains("SDF")) continue;  // other names for the same
      const float size = std::min(84.0f, sheet.World.System<StyleBook>().Find(name)->Size);
      if (y + size * 1.3f > Size.y) {
        y = 10;
        ++column;
      }
      y += size * 0.65f;
      sheet.Write(name + " 10 Qü", name, {20 + 620 * column, y}, size);
      rows.emplace_back(name, static_cast<int>(y));
      y += size * 0.65f;
    }
    const Picture picture = sheet.Take(ground);
    for (const auto& [name, row] : rows) edges[name] = std::max(edges[name], Edges(picture, row));
  }
  for (const auto& [name, count] : edges) EXPECT_GT(count, 10) << name;
}

// Looked at by people: KEEP_PICTURES=folder.
TEST(LabelPictures, PicturesStandInTextsAndInLetters) {
  Sheet sheet("cream");
  sheet.Write(
      "<size=140%>Big</size> <b>bold</b> <i>slanted</i> <u>under</u> <color=red>red</color> Играть 漢字 "
      "한국어",
      "body", {30, 80}, 44);
  float y = 190;
  for (const char* names :
       {"GoldCoin Diamond Crown FreePlay ClubChest Score Dice AlarmClock",
        "GoldFish SinglePlayerIcon ClubMembersIcon Flower Microphone PiggyCoin Level ClubName",
        "PackRare PackLegendary ShardPlaceHolder TrophyPlaceHolder Stars1 GoldenStar1 Stars2",
        "GoldenStar2 Stars3 GoldenStar3", "Stars4 GoldenStar5 Plus Globe"}) {
    std::string text;
    const std::string_view all = names;
    for (std::size_t from = 0; from < all.size();) {
      const std::size_t end = std::min(all.find(' ', from), all.size());
      text += fmt::format("7<sprite=\"{}\" index=0> ", all.substr(from, end - from));
      from = end + 1;
    }
    sheet.Write(text, "body", {30, y}, 70);
    y += 100;
  }

  // A picture of two colours, red on the left, in the face; black in the outline.
  Picture halves(2, 1), black(1, 1);
  const std::uint8_t colors[] = {255, 0, 0, 255, 0, 0, 255, 255};
  std::ranges::copy(colors, halves.Pixels.begin());
  black.Pixels[3] = 255;
  Label& skin = sheet.Write("HHHH", "title", {621, 950}, 300);
  skin.SetAlign(TextAlign::Center, VerticalAlign::Middle);
  TextStyle style = skin.Style();
  style.FacePicture = MakeSprite("halves", halves);
  style.Outline.Picture = MakeSprite("black", black);
  skin.SetOwnStyle(style);
  const Picture picture = sheet.Take("samples");
  int reds = 0, blues = 0, wrong = 0;
  for (int x = 0; x < Size.x; ++x) {
    const std::uint8_t* pixel = picture.At(x, 950);
    const bool isRed = pixel[0] > 200 && pixel[2] < 20, isBlue = pixel[0] < 20 && pixel[2] > 200;
    reds += isRed;
    blues += isBlue;
    wrong += (isRed && x > 640) || (isBlue && x < 600);
  }
  EXPECT_GT(reds, 60);
  EXPECT_GT(blues, 60);
  EXPECT_EQ(wrong, 0);
}
