#include <gtest/gtest.h>

#include "engine/platform/Window.h"
#include "engine/render/DrawSystem.h"
#include "engine/render/GlBackEnd.h"
#include "engine/text/Label.h"

using namespace Quorvel;

namespace {

constexpr glm::ivec2 Size(1242, 1500);

struct Sheet {
  std::unique_ptr<Window> View;
  Engine World{{.Packed = "build/packed"}};
  DrawSystem& Drawing = World.System<DrawSystem>();
  Camera& Eye = World.CreateObject("camera").Add<Camera>();

  explicit Sheet(std::string_view background) {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    auto opened = Window::Open("test", Size);
    if (!opened) throw std::runtime_error(opened.error());
    View = std::move(*opened);
    Drawing.SetBackEnd(std::make_unique<GlBackEnd>());
    Drawing.SetViewSize(Size);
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
  Picture Take(const char* name) {
    auto picture = Drawing.TakePicture();
    if (!picture) throw std::runtime_error(picture.error());
    if (const char* folder = std::getenv("KEEP_PICTURES")) {
      (void)picture->WritePng(fmt::format("{}/text-{}.png", folder, name));
    }
    return std::move(*picture);
  }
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

TEST(LabelPictures, Samples) {
  Sheet sheet("cream");
  sheet.Write("Ж漢字かなカナ한국어 Größe \xf4\x80\x80\x80 Играть", "body", {30, 60}, 60);
  sheet.Write("<size=140%>Big</size> and <b>bold</b>, <i>slanted</i>, <u>under</u>, <color=red>red</color>",
              "body", {30, 170}, 56);
  sheet.Write("1<size=80%> </size>250 <sprite=\"GoldCoin\" index=0> <material=gold>+500</material>", "body",
              {30, 290}, 64);
  for (int i = 0; i < 6; ++i) {
    sheet.Write(std::array{"A", "K", "Q", "J", "10", "7"}[i], i % 2 ? "rank red" : "rank black",
                {30 + 190 * i, 440}, 180);
  }
  Label& wrapped = sheet.Write(
      "The lantern garden opens when the last card has left the board. "
      "灯籠の庭は、最後のカードが盤を離れると開きます。",
      "body", {321, 700}, 44);
  wrapped.SetBox({560, 0});
  wrapped.SetAlign(TextAlign::Center, VerticalAlign::Middle);
  sheet.Write("Level 214", "title", {30, 1000}, 220);
  sheet.Write("Play", "button", {30, 1250}, 160);
  sheet.Write("tiny text at 18: 1,250 gold left", "body", {500, 1250}, 18);
  sheet.Write("tiny text at 24: 1,250 gold left", "counter", {500, 1290}, 24);
  sheet.Take("samples");
}
