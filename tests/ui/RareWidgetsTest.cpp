/*
 * Builds one widget tree from an inline JSON template under a fresh canvas, lets it run briefly,
 * then checks the widgets one after another in a single test. Template settings supply the
 * starting state, and the checks look for what the widgets made of it. Later checks change the
 * tree by tapping, deactivating and dragging, so values that serve as a baseline are read before
 * the action they are compared with.
 */
#include "engine/template/TemplateReader.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ScrollArea.h"
#include "meta/rewards/ShortRewardUI.h"
#include "presentation/audio/AudioController.h"
#include "tests/kit/GameServices.h"
#include "tests/kit/Pointer.h"
#include "ui/map/ProgressWidgets.h"
#include "ui/widgets/InterfaceOptions.h"

using namespace Quorvel;

namespace {

// One of each that no screen has today.
constexpr std::string_view widgets = R"({
  "rect": "fill", "class": "GameplayView", "set": { "safeArea": "." }, "with": { "SafeAreaFitter": {} }, "children": [
    { "name": "outer", "class": "ScrollArea", "rect": { "pos": [0, 500], "size": [400, 400] }, "set": { "inertia": 0 }, "children": [
      { "name": "content", "rect": { "anchor": "fillTop", "pivot": [0.5, 1], "size": [0, 1000] }, "children": [
        { "name": "inner", "class": "ScrollRectNested", "rect": { "anchor": "fillTop", "pivot": [0.5, 1], "size": [0, 400] },
          "set": { "parentScrollRect": "../..", "horizontal": true, "vertical": false, "inertia": 0 }, "with": { "UiImage": {} }, "children": [
          { "name": "content", "rect": { "anchor": "fillLeft", "pivot": [0, 0.5], "size": [1000, 0] } } ] } ] } ] },
    { "name": "hand", "class": "StepwiseRotatingComponent", "set": { "rotationTransform": ".", "stepDegree": 90, "stepDuration": 0.1, "delayBetweenSteps": 9 } },
    { "name": "price", "class": "Label", "set": { "style": "plain" }, "with": { "TextMaterialAssigner": { "styleToUse": "PriceNow" } } },
    { "name": "music", "class": "InterfaceOptionToggle", "rect": {}, "set": { "type": "Music" }, "with": { "UiButton": {}, "UiImage": {} }, "click": "OnPressed", "children": [
      { "name": "onIcon", "with": { "UiImage": {} } }, { "name": "offIcon", "with": { "UiImage": {} } } ] },
    { "name": "reference", "rect": { "pos": [0, -300], "size": [500, 300] } },
    { "name": "frame", "class": "RectTransformResizer", "rect": {}, "set": { "referenceRectTransform": "../reference" } },
    { "name": "picture", "class": "ExtendedRawImageResizer", "rect": {}, "set": { "referenceRectTransform": "../reference" }, "with": { "UiRawImage": { "takesTaps": false } } },
    { "name": "room", "class": "LayoutGroupSizeController", "set": { "elements": [ { "resizableTransform": "box", "resizeReferenceGO": "thing" } ] }, "children": [
      { "name": "box", "rect": { "size": [70, 40] } }, { "name": "thing" } ] },
    { "name": "map", "class": "ProgressMapAnimator", "set": { "animator": "." }, "with": { "Animator": {} } },
    { "name": "reward", "use": "rewards/ShortRewardUI" } ] })";

struct RareWidgets : testing::Test, GameServices {};

}  // namespace

TEST_F(RareWidgets, DoWhatTheySay) {
  MakeCamera(World);
  Start();
  SceneObject& canvas = World.CreateObject("canvas");
  canvas.Add<Canvas>();
  canvas.Add<CanvasScaler>();
  TemplateReader reader(World.System<TemplateSystem>(), "widgets");
  const Template all("widgets", reader.Read(Json::Parse(widgets).value()));
  // Stops here if the template was not read cleanly, since the later lookups by path dereference
  // their results unchecked. The message calls front() only on failure, when the list has an
  // entry.
  ASSERT_TRUE(reader.Problems().empty()) << reader.Problems().front();
  const SceneObject& made = all.Instantiate(&canvas);
  // Long enough for the hand's 0.1 s step to finish, while the 9 s delay keeps a second one away,
  // so the angle reads 90 and not 180.
  Wait(0.3);
  const auto size = [&](const char* path) { return UiRect::Of(*made.Find(path))->Size(); };
  // Neither widget gives a size in its own rect; 500 by 300 can only come from the sibling named
  // reference.
  EXPECT_EQ(size("frame"), glm::vec2(500, 300));
  EXPECT_EQ(size("picture"), glm::vec2(500, 300));
  EXPECT_NEAR(made.Find("hand")->LocalEulerAngles().z, 90, 0.1);
  EXPECT_NE(made.Find("price")->Get<Label>()->Style().Name, "plain");
  EXPECT_TRUE(made.Find("map")->Get<ProgressMapAnimator>()->Animator());

  // Read before the tap so the test holds whichever way the setting starts: if music was on, the
  // tap must turn it off and disable onIcon.
  const bool hadMusic = AudioController::Instance().MusicEnabled();
  Tap(*made.Find("music"));
  EXPECT_NE(AudioController::Instance().MusicEnabled(), hadMusic);
  EXPECT_EQ(made.Find("music/onIcon")->Get<UiImage>()->Enabled(), !hadMusic);

  // Checking 70 by 40 first shows that the later zero comes from deactivating thing, the object
  // the box's size depends on.
  EXPECT_EQ(size("room/box"), glm::vec2(70, 40));
  made.Find("room/thing")->SetActive(false);
  Wait(0.1);
  EXPECT_EQ(size("room/box"), glm::vec2(0));

  auto& reward = *made.Find("reward")->Get<ShortRewardUI>();
  reward.SetGoldAmount(20);
  reward.SetIndicatorAmount(3);
  EXPECT_EQ(reward.Amount(), 3);

  const auto moved = [&](const char* path) { return made.Find(path)->Get<ScrollArea>()->Fraction(); };
  // Both drags begin on the inner area. It scrolls horizontally only, and its parentScrollRect
  // path climbs through content to outer, so the sideways drag must leave outer at exactly 1 while
  // the vertical one must move it.
  const glm::vec2 start = PixelOf(*made.Find("outer/content/inner"));
  Drag(World, start, start + glm::vec2(-60, 0));
  EXPECT_GT(moved("outer/content/inner").x, 0);
  EXPECT_EQ(moved("outer").y, 1);
  Drag(World, start, start + glm::vec2(0, -60));
  EXPECT_LT(moved("outer").y, 1);
}
