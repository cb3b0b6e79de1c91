#include <gtest/gtest.h>

#include "base/Files.h"
#include "engine/render/DrawSystem.h"
#include "engine/render/SpriteLibrary.h"
#include "engine/template/Template.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/ScrollArea.h"
#include "engine/ui/UiControl.h"
#include "tests/kit/Easel.h"
#include "tests/kit/PackedFolder.h"
#include "tests/kit/Pointer.h"

using namespace Quorvel;

namespace {

class Settings : public Component {
  COMPONENT_BODY(Settings)
 public:
  void OnCloseButtonClicked() { ++closes; }
  void OnMusicChanged(bool on) { music = on; }
  int closes = 0;
  bool music = false;
  Handle<UiButton> closeButton;
  Handle<ScrollArea> list;
};

constexpr std::string_view button = R"({
  "class": "UiButton", "rect": {"size": [360, 130]},
  "with": {"UiImage": {"color": "#00000000"}},
  "children": [
    {"name": "face", "rect": "fill", "children": [
      {"name": "back", "rect": "fill", "with": {"UiImage": {"sprite": "ui/button-green", "mode": "Sliced", "takesTaps": false}}},
      {"name": "icon", "rect": {"size": [80, 80]}, "with": {"UiImage": {"sprite": "icons/play", "takesTaps": false}}}]}]})";

constexpr std::string_view row = R"({
  "rect": {"size": [0, 150]}, "with": {"UiImage": {"sprite": "ui/inset", "mode": "Sliced"},
    "RowLayout": {"padding": [30, 10, 30, 10], "spacing": 30, "alignment": "Left"}},
  "children": [
    {"name": "icon", "rect": {"size": [90, 90]}, "with": {"UiImage": {"sprite": "icons/gift"}}},
    {"name": "bar", "rect": {"size": [100, 50]}, "with": {"UiImage": {"sprite": "ui/bar", "mode": "Sliced"}, "LayoutElement": {"flexible": [1, -1]}},
     "children": [{"name": "fill", "rect": "fill", "with": {"UiImage": {"sprite": "ui/bar-fill", "mode": "Filled", "amount": 0.6}}}]},
    {"name": "button", "use": "button"}]})";

constexpr std::string_view panel = R"({
  "class": "Settings", "rect": {"size": [1100, 1500]}, "with": {"CanvasGroup": {}},
  "children": [
    {"name": "shadow", "rect": {"anchor": "fill", "inset": -40}, "with": {"UiImage": {"sprite": "ui/shadow", "mode": "Sliced"}}},
    {"name": "back", "rect": "fill", "with": {"UiImage": {"sprite": "ui/panel-cream", "mode": "Sliced"}}},
    {"name": "music", "class": "UiToggle", "click": "OnMusicChanged", "rect": {"anchor": "topLeft", "pos": [170, -120], "size": [180, 100]},
     "with": {"UiImage": {"sprite": "ui/toggle"}},
     "children": [{"name": "mark", "rect": "fill", "with": {"UiImage": {"sprite": "ui/toggle-on"}}}]},
    {"name": "clock", "rect": {"anchor": "top", "pos": [0, -120], "size": [130, 130]},
     "with": {"UiImage": {"sprite": "ui/circle", "mode": "Filled", "method": "Radial360", "origin": "Top", "amount": 0.7, "color": "#e8b84b"}}},
    {"name": "closeButton", "class": "UiButton", "click": "OnCloseButtonClicked",
     "rect": {"anchor": "topRight", "pos": [-110, -120], "size": [120, 120]}, "with": {"UiImage": {"sprite": "ui/close"}}},
    {"name": "list", "class": "ScrollArea", "rect": {"anchor": "fill", "inset": [50, 50, 50, 230]},
     "with": {"UiImage": {"color": "#00000000"}, "UiRectMask": {}},
     "children": [{"name": "content", "rect": {"anchor": "fillTop", "pivot": [0.5, 1], "pos": [0, 0]},
       "with": {"ColumnLayout": {"spacing": 24, "expandsWidth": true}, "LayoutFitter": {"height": "Preferred"}},
       "children": [{"name": "a", "use": "row"}, {"name": "b", "use": "row"}, {"name": "c", "use": "row"}, {"name": "d", "use": "row"},
                    {"name": "e", "use": "row"}, {"name": "f", "use": "row"}, {"name": "g", "use": "row"}, {"name": "h", "use": "row"}]}]}]})";

}  // namespace

COMPONENT(Settings, Component, FIELDS(closeButton, list), METHODS(OnCloseButtonClicked, OnMusicChanged))

TEST(UiTemplate, APanelIsBuiltTappedAndScrolled) {
  const std::filesystem::path folder = testing::TempDir() + "ui-templates";
  for (const auto& [name, text] : {std::pair{"button", button}, {"row", row}, {"panel", panel}}) {
    ASSERT_TRUE(Files::Write(folder / "templates" / fmt::format("{}.json", name), text));
  }
  std::vector<std::string> logged;
  const Subscription listener = Log::Listen([&](const LogLine& line) { logged.push_back(line.Text); });
  // With KEEP_PICTURES=folder the real art is drawn there, for eyes.
  Engine engine({.Assets = folder, .Packed = Easel::IsLookedAt() ? PackedFolder : ""});
  SceneObject& eye = engine.CreateObject("camera");
  eye.Add<Camera>().SetBackground(Color{0.1f, 0.22f, 0.25f, 1});
  eye.Add<CanvasCamera>();
  SceneObject& canvas = engine.CreateObject("canvas");
  canvas.Add<UiRect>();
  canvas.Add<Canvas>();
  canvas.Add<CanvasScaler>();
  std::optional<Easel> easel;
  if (Easel::IsLookedAt()) {
    easel.emplace(engine, glm::ivec2(621, 1104));
  } else {
    for (const char* name :
         {"ui/button-green", "ui/toggle", "ui/toggle-on", "ui/panel-cream", "ui/shadow", "ui/inset", "ui/bar",
          "ui/bar-fill", "ui/circle", "icons/play", "icons/gift", "ui/close"}) {
      engine.System<SpriteLibrary>().Add(MakeSprite(name, Picture(64, 64)));
    }
  }
  const auto keep = [&](const std::string& name) {
    if (easel) easel->Take("ui-" + name);
  };

  Settings& settings = *Instantiate("panel", &canvas)->Get<Settings>();
  engine.Step(0.1);
  keep("panel");
  Tap(settings.closeButton->Object());
  EXPECT_EQ(settings.closes, 1);
  SceneObject& music = *settings.Object().Find("music");
  EXPECT_FALSE(music.Find("mark")->ActiveSelf());
  Tap(music);
  EXPECT_TRUE(settings.music);
  EXPECT_TRUE(music.Find("mark")->ActiveSelf());
  EXPECT_EQ(settings.list->Content()->Size(), glm::vec2(1000, 8 * 150 + 7 * 24));
  const SceneObject& row = *settings.list->Content()->Object().Find("c");
  EXPECT_EQ(UiRect::Of(*row.Find("bar"))->Size().x, 1000 - 2 * 30 - 2 * 30 - 90 - 360);
  const glm::vec2 middle = PixelOf(settings.list->Object());
  Drag(engine, middle, middle - glm::vec2(0, 200), 5, true);
  SceneObject& shown = *row.Find("button");
  EXPECT_GT(settings.list->Content()->AnchoredPosition().y, 100);
  Release(engine, middle);
  settings.list->SetFraction({0, 0});
  settings.list->Stop();
  engine.Step(0.1);
  PressAt(engine, PixelOf(shown));
  for (int i = 0; i < 10; ++i) engine.Step(1.0 / 60);
  EXPECT_LT(shown.Child(0).LocalScale().x, 0.95f);
  keep("scrolled");
  EXPECT_TRUE(logged.empty()) << logged.front();
  std::filesystem::remove_all(folder);
}
