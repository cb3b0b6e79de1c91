#include <gtest/gtest.h>

#include "engine/input/InputSystem.h"
#include "engine/platform/Device.h"
#include "engine/render/DrawSystem.h"
#include "engine/text/Label.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/ScrollArea.h"
#include "engine/ui/UiControl.h"
#include "engine/ui/UiInputField.h"
#include "engine/ui/UiMask.h"
#include "tests/kit/Pointer.h"
#include "tests/kit/UiScene.h"

using namespace Quorvel;

namespace {

class Page : public Component {
  COMPONENT_BODY(Page)
 public:
  void OnYesButtonClicked() { Notes += "yes "; }
  void OnMusicChanged(bool on) { Notes += on ? "on " : "off "; }
  static inline std::string Notes;
};

struct ControlTest : testing::Test {
  template <class T>
  T& Make(std::string name, float x, SceneObject* parent = nullptr) {
    return scene_.Box(std::move(name), {x, 0}, {100, 100}, parent).Add<T>();
  }
  UiScene scene_;
};

}  // namespace

COMPONENT(Page, Component, METHODS(OnYesButtonClicked, OnMusicChanged))

TEST_F(ControlTest, AButtonCallsItsMethodThenItsListeners) {
  Page::Notes.clear();
  SceneObject& page = scene_.Box("page", {0, 0}, {800, 800});
  page.Add<Page>();
  UiButton& button = Make<UiButton>("yes", 0, &page);
  button.BindClick("OnYesButtonClicked");
  Subscription first = button.Clicked.Subscribe([] { Page::Notes += "first "; });
  button.Clicked.SubscribeForever([] { Page::Notes += "second "; });
  scene_.StepFrames(1);
  Tap(button.Object());
  EXPECT_EQ(std::exchange(Page::Notes, {}), "yes first second ");
  first.End();
  button.SetInteractable(false);
  Tap(button.Object());
  EXPECT_EQ(Page::Notes, "");
  button.Click();  // code may all the same
  EXPECT_EQ(std::exchange(Page::Notes, {}), "yes second ");
  button.SetInteractable(true);
  button.Clicked.Clear();
  page.Add<CanvasGroup>().SetInteractable(false);
  Tap(button.Object());
  EXPECT_EQ(Page::Notes, "");
  page.Get<CanvasGroup>()->SetInteractable(true);
  Tap(button.Object());
  EXPECT_EQ(std::exchange(Page::Notes, {}), "yes ");
}

TEST_F(ControlTest, AButtonShowsThatItIsPressedAndComesBack) {
  UiButton& button = Make<UiButton>("button", 0);
  UiImage& image = *button.Object().Get<UiImage>();
  scene_.StepFrames(1);
  PressAt(scene_.World, PixelOf(button.Object()));
  scene_.StepFrames(10);
  EXPECT_LT(image.WholeTint().R, 0.9f);
  Release(scene_.World, PixelOf(button.Object()));
  scene_.StepFrames(30);
  EXPECT_EQ(image.WholeTint(), Color());
  button.SetInteractable(false);
  button.Object().SetActive(false);  // midway
  button.Object().SetActive(true);
  EXPECT_LT(image.WholeTint().R, 0.7f);
}

TEST_F(ControlTest, TogglesInAGroupSwitchEachOtherOff) {
  Page::Notes.clear();
  SceneObject& page = scene_.Box("page", {0, 0}, {800, 800});
  page.Add<Page>();
  page.Add<UiToggleGroup>();
  UiToggle &music = Make<UiToggle>("music", -200, &page), &sound = Make<UiToggle>("sound", 200, &page);
  music.BindClick("OnMusicChanged");
  scene_.StepFrames(1);
  Tap(music.Object());
  Tap(music.Object());  // stays on
  EXPECT_EQ(std::exchange(Page::Notes, {}), "on ");
  Tap(sound.Object());
  EXPECT_EQ(std::exchange(Page::Notes, {}), "off ");
  EXPECT_EQ(page.Get<UiToggleGroup>()->Current(), &sound);
  music.SetOnQuietly(true);
  EXPECT_EQ(Page::Notes, "");

  SceneObject& volume =
      scene_.Box("volume", {0, 300}, {100, 100}, &page);  // a choice of its own on this page
  volume.Add<UiToggleGroup>();
  UiToggle& loud = scene_.Box("loud", {0, 0}, {100, 100}, &volume).Add<UiToggle>();
  loud.SetOn(true);
  music.SetOn(false);
  music.SetOn(true);
  EXPECT_TRUE(loud.IsOn());
}

namespace {

struct ScrollTest : ControlTest {
  // A window of 600 x 600 on a column of twenty rows of 100.
  ScrollArea& MakeList(SceneObject* parent = nullptr, int rows = 20) {
    SceneObject& window = scene_.Box("window", {0, 0}, {600, 600}, parent);
    window.Add<UiRectMask>();
    SceneObject& content = scene_.World.CreateObject("content", &window);
    UiRect& rect = content.Add<UiRect>();
    rect.SetAnchors({{0, 1}, {1, 1}});
    rect.SetPivot({0.5f, 1});
    rect.SetSizeDelta({0, 0});
    rect.SetAnchoredPosition({0, 0});
    content.Add<ColumnLayout>().SetExpands(true, false);
    content.Add<LayoutFitter>().SetHeight(FitMode::Preferred);
    for (int i = 0; i < rows; ++i) scene_.Box(fmt::format("row{}", i), {0, 0}, {10, 100}, &content);
    ScrollArea& area = window.Add<ScrollArea>();
    area.SetContent(&rect);
    scene_.StepFrames(2);
    return area;
  }
  const glm::vec2 middle_{621, 1104};
};

}  // namespace

TEST_F(ScrollTest, FollowsTheFingerRunsOnAndSpringsBack) {
  ScrollArea& list = MakeList();
  UiRect& content = *list.Content();
  EXPECT_EQ(content.Size(), glm::vec2(600, 2000));
  Drag(scene_.World, middle_, middle_ - glm::vec2(0, 200), 10, true);
  EXPECT_NEAR(content.AnchoredPosition().y, 180, 1);  // 200 less the threshold's step
  Release(scene_.World, middle_ - glm::vec2(0, 200));
  scene_.StepFrames(20);
  EXPECT_GT(content.AnchoredPosition().y, 250);
  // Pulled far beyond the top it resists, and then returns.
  list.Stop();
  list.SetFraction({0, 1});
  EXPECT_NEAR(content.AnchoredPosition().y, 0, 0.01f);
  Drag(scene_.World, middle_, middle_ + glm::vec2(0, 500), 10, true);
  EXPECT_LT(content.AnchoredPosition().y, -50);
  EXPECT_GT(content.AnchoredPosition().y, -300);
  Release(scene_.World, middle_ + glm::vec2(0, 500));
  scene_.StepFrames(90);
  EXPECT_NEAR(content.AnchoredPosition().y, 0, 0.01f);
  TurnWheel(scene_.World, middle_, {0, -1});
  EXPECT_NEAR(content.AnchoredPosition().y, 120, 0.01f);
  TurnWheel(scene_.World, middle_, {0, -100});
  EXPECT_NEAR(content.AnchoredPosition().y, 1400, 0.01f);
  EXPECT_NEAR(list.Fraction().y, 0, 0.001f);
}

TEST_F(ScrollTest, HandsDragsAcrossItsAxisToTheOuterOne) {
  SceneObject& pages = scene_.Box("pages", {0, 0}, {600, 600});
  SceneObject& strip = scene_.Box("strip", {300, 0}, {1200, 600}, &pages);
  ScrollArea& outer = pages.Add<ScrollArea>();
  outer.SetHorizontal(true);
  outer.SetVertical(false);
  outer.SetContent(UiRect::Of(strip));
  ScrollArea& inner = MakeList(&strip);
  UiRect::Of(inner.Object())->SetAnchoredPosition({-300, 0});
  scene_.StepFrames(1);
  Drag(scene_.World, middle_, middle_ - glm::vec2(200, 20), 10, true);
  EXPECT_LT(UiRect::Of(strip)->AnchoredPosition().x, 150);
  EXPECT_EQ(inner.Content()->AnchoredPosition().y, 0);
  Release(scene_.World, middle_ - glm::vec2(200, 20));
}

TEST_F(ScrollTest, TellsTapsOnItsRowsFromFingersThatMoveOrStopIt) {
  ScrollArea& list = MakeList();
  int clicks = 0;
  for (std::size_t i = 0; i < list.Content()->Object().ChildCount(); ++i) {
    auto& button = list.Content()->Object().Child(i).Add<UiButton>();
    button.Clicked.SubscribeForever([&] { ++clicks; });
  }
  const auto clicksOfDrag = [&](const glm::vec2& way) {
    const glm::vec2 row = middle_ + glm::vec2(0, 50);  // between its edges
    Drag(scene_.World, row, row + way, 5);
    return std::exchange(clicks, 0);
  };
  EXPECT_EQ(clicksOfDrag({60, 0}), 1) << "it can't move that way";
  EXPECT_EQ(clicksOfDrag({200, 0}), 0) << "a swipe is no tap";
  for (const float way : {-300.0f, 300.0f}) {  // runs on, and springs back from its upper end
    list.SetFraction({0, 1});
    EXPECT_EQ(clicksOfDrag({0, way}), 0);
    scene_.StepFrames(2);
    EXPECT_EQ(clicksOfDrag({0, 0}), 0) << way;
    scene_.StepFrames(90);
    EXPECT_EQ(clicksOfDrag({0, 0}), 1) << way;
  }
}

TEST_F(ScrollTest, DrawsOnlyWhatReachesIntoItsWindow) {
  const auto corners = [this] { return scene_.World.System<DrawSystem>().List().Vertices().size(); };
  ScrollArea& list = MakeList(nullptr, 200);
  EXPECT_LE(corners(), 4 * 8u);  // the window and what it shows of the rows
  // A text that is much taller than its row still shows where it hangs into the window.
  Label& text = scene_.World.CreateObject("text", &list.Content()->Object().Child(8)).Add<Label>();
  text.Object().Add<UiRect>();
  text.SetText("a\nb\nc\nd\ne\nf\ng\nh\ni\nj");
  scene_.StepFrames(3);
  EXPECT_GT(corners(), 4 * 12u);
}

TEST_F(ScrollTest, RowsOutsideItsWindowTakeNoTaps) {
  ScrollArea& list = MakeList();
  SceneObject& last = list.Content()->Object().Child(7);  // 700 to 800 below the top
  UiButton& button = last.Add<UiButton>();
  int clicks = 0;
  button.Clicked.SubscribeForever([&] { ++clicks; });
  scene_.StepFrames(1);
  TapAnyway(last);
  EXPECT_EQ(clicks, 0);
  list.Content()->SetAnchoredPosition({0, 500});
  scene_.StepFrames(1);
  TapAnyway(last);
  EXPECT_EQ(clicks, 1);
}

TEST_F(ControlTest, AnInputFieldTakesWhatIsTyped) {
  SceneObject& box = scene_.Box("field", {0, 0}, {400, 100});
  box.SetActive(false);
  SceneObject& text = scene_.World.CreateObject("label", &box);
  text.Add<UiRect>().Fill();
  Label& label = text.Add<Label>();
  label.SetAlign(TextAlign::Left, VerticalAlign::Middle);
  UiInputField& field = box.Add<UiInputField>();
  field.SetLabel(&label);
  box.SetActive(true);
  std::string notes;
  field.TextChanged.SubscribeForever([&](const std::string& now) { notes += now + ","; });
  field.Submitted.SubscribeForever([&](const std::string& now) {
    notes += "!" + now;
    field.SetTextQuietly("");
    field.Select();  // like a chat: on with the next message
  });
  field.Selected.SubscribeForever([&] { notes += "[ "; });
  field.Deselected.SubscribeForever([&] { notes += "] "; });
  field.SetLimit(4);
  scene_.StepFrames(1);
  Type(scene_.World, "lost");
  EXPECT_EQ(notes, "");
  Tap(box);
  Type(scene_.World, "a");
  Type(scene_.World, "é\n");
  PressKey(scene_.World, "Left");
  Type(scene_.World, "xyz");  // only two fit
  PressKey(scene_.World, "Backspace");
  PressKey(scene_.World, "Delete");
  EXPECT_EQ(std::exchange(notes, {}), "[ a,aé,axyé,axé,ax,");
  EXPECT_EQ(label.Text(), "ax");
  EXPECT_GT(label.CaretAt(2)[0].x, label.CaretAt(1)[0].x + 5);
  const float foot = label.CaretAt(0)[0].y;
  label.SetText("");
  EXPECT_NEAR(label.CaretAt(0)[0].y, foot, 6) << "it stands in the line before the first letter comes";
  label.SetText("ax");
  PressKey(scene_.World, "Return");
  EXPECT_EQ(std::exchange(notes, {}), "] !ax[ ");
  TapAt(scene_.World, {10, 10});
  EXPECT_EQ(notes, "] ");
  EXPECT_FALSE(field.IsSelected());

  // A text longer than its box slides so that the caret stays in sight.
  field.SetLimit(0);
  field.Select();
  Type(scene_.World, "a rather long\r\nname for\ta garden club\r\n");
  EXPECT_EQ(field.Text(), "a rather long name for a garden club") << "its lines don't stick together";
  EXPECT_LE(label.Object().LocalPosition().x + label.CaretAt(field.Text().size())[0].x, 200);
  EXPECT_LT(UiRect::Of(text)->AnchoredPosition().x, -100);

  std::string keyboard;
  scene_.World.System<Device>().Connect({.ShowKeyboard = [&](bool shown) { keyboard += shown ? '+' : '-'; }});
  field.Deselect();
  Tap(box);
  Tap(box);
  EXPECT_EQ(keyboard, "-++") << "the player may have hidden it";
  field.Deselect();
  EXPECT_EQ(UiRect::Of(text)->AnchoredPosition().x, 0) << "shows its beginning again";

  // Hebrew begins on the right, and the keys go where they point.
  field.SetTextQuietly("שלום לכל החברים במועדון הגן שלי");
  EXPECT_EQ(UiRect::Of(text)->AnchoredPosition().x, 0);
  EXPECT_NEAR(label.CaretAt(0)[0].x, 200, 1);
  field.Select();
  EXPECT_GT(UiRect::Of(text)->AnchoredPosition().x, 100) << "the caret behind its end can be seen";
  field.SetTextQuietly("של ");
  EXPECT_GT(UiRect::Of(text)->AnchoredPosition().x, 5) << "the caret behind the blank can be seen";
  field.SetTextQuietly("של");
  PressKey(scene_.World, "Right");
  PressKey(scene_.World, "Backspace");
  EXPECT_EQ(field.Text(), "ל");
  field.Deselect();
}

TEST_F(ControlTest, AnInputFieldPastesAndCopies) {
  UiInputField& field = Make<UiInputField>("field", 0);
  Device& device = scene_.World.System<Device>();
  const auto press = [&](const char* letter) {
    scene_.World.System<InputSystem>().Push(
        {.What = InputEvent::Kind::Key, .Text = letter, .IsControl = true});
    scene_.StepFrames(1);
  };
  scene_.StepFrames(1);
  Tap(field.Object());
  device.SetClipboard("ROSE7");
  press("V");
  EXPECT_EQ(field.Text(), "ROSE7");
  Type(scene_.World, "!");
  press("C");
  EXPECT_EQ(device.Clipboard(), "ROSE7!");
}
