/*
 * Sends pointer and key events through a whole scene and compares what the objects heard with a
 * short text. Finger components append a letter and the object's name to notes_ for each event
 * they listen to, so one string shows who heard what and in which order. Take() returns that
 * string and empties it, which lets a test go through several gestures in turn. Places are pixels
 * of a 1242 x 2208 view with its middle at (621, 1104); y grows downwards there but upwards in the
 * boxes. New boxes need a frame before they are tapped.
 */
#include <gtest/gtest.h>

#include <sstream>

#include "engine/input/InputSystem.h"
#include "engine/input/PointerRelay.h"
#include "engine/render/DrawSystem.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/ui/UiControl.h"
#include "tests/kit/Pointer.h"
#include "tests/kit/UiScene.h"

using namespace Quorvel;

namespace {

// Notes every event as a letter and its object's name.
class Finger : public PointerRelay {
  COMPONENT_BODY(Finger)
 public:
  void Listen(std::string* notes, std::string_view letters) {
    // The place of a letter is the value of its PointerEventType, from d = 0 to w = 9, so the
    // string has to keep the order of that enum.
    constexpr std::string_view all = "ducexPBDEw";
    for (const char letter : letters) {
      const auto type = static_cast<PointerEventType>(all.find(letter));
      AddEntry(type).Handlers.SubscribeForever(
          [=, this](const PointerEvent&) { *notes += fmt::format("{}-{} ", letter, Object().Name()); });
    }
  }
};

struct InputTest : testing::Test {
  SceneObject& Box(std::string name, glm::vec2 middle, glm::vec2 size, std::string_view letters,
                   SceneObject* parent = nullptr) {
    SceneObject& object = scene_.Box(std::move(name), middle, size, parent);
    // A box without letters gets no handler but can still be hit; its events then go up to an
    // ancestor that listens.
    if (!letters.empty()) object.Add<Finger>().Listen(&notes_, letters);
    return object;
  }
  std::string Take() { return std::exchange(notes_, {}); }
  // The Finger components in scene_ write here through a pointer. Members are destroyed in reverse
  // order, so this has to stay above scene_ to outlive them.
  std::string notes_;
  UiScene scene_;
};

}  // namespace

COMPONENT(Finger, PointerRelay)

TEST_F(InputTest, ATapGoesToTheTopmostAndFromThereUpToAHandler) {
  SceneObject& panel = Box("panel", {0, 0}, {600, 600}, "duc");
  SceneObject& label = Box("label", {0, 100}, {200, 200}, "", &panel);
  Box("other", {0, -400}, {600, 300}, "duc");  // covers the panel's lower part
  scene_.StepFrames(1);
  TapAnyway(label);
  EXPECT_EQ(Take(), "d-panel u-panel c-panel ");
  // This is y = -280, where both boxes lie: the panel reaches down to -300 and the other begins at
  // -250. The one made later is on top.
  TapAt(scene_.World, {621, 1104 + 280});
  EXPECT_EQ(Take(), "d-other u-other c-other ");
  // Let go elsewhere: no click.
  Drag(scene_.World, PixelOf(label), {621, 1104 + 500});
  EXPECT_EQ(Take(), "d-panel u-panel ");
  label.Get<UiImage>()->SetTakesTaps(false);
  panel.Get<UiImage>()->SetTakesTaps(false);
  // With both images out of play nothing is left to hit at this place, so not even the panel's own
  // handler hears the tap.
  TapAnyway(label);
  EXPECT_EQ(Take(), "");
}

TEST_F(InputTest, WhatATapBringsUpDoesNotTakeTheSecondTapOfADoubleTap) {
  SceneObject& button = Box("button", {0, 0}, {200, 100}, "c");
  SceneObject& popup = Box("popup", {0, 0}, {600, 600}, "");
  Box("inside", {0, 0}, {600, 600}, "c", &popup);
  popup.SetActive(false);
  button.Get<Finger>()->AddEntry(PointerEventType::Click).Handlers.SubscribeForever([&](const PointerEvent&) {
    popup.SetActive(true);
    scene_.World.System<InputSystem>().ShieldFromDoubleTap(popup);
  });
  scene_.StepFrames(1);
  TapAnyway(button);
  scene_.StepFrames(5);
  // Comes 5 frames after the popup opened. The shield swallows the tap: neither the new box nor
  // the button beneath it hears a click. After 15 more frames it has run out.
  TapAnyway(button);
  EXPECT_EQ(Take(), "c-button ");
  scene_.StepFrames(15);
  TapAnyway(button);
  TapAnyway(button);  // from now on it takes them as fast as they come
  EXPECT_EQ(Take(), "c-inside c-inside ");
}

TEST_F(InputTest, DraggingAListLetsItsButtonGo) {
  SceneObject& list = Box("list", {0, 0}, {600, 600}, "PBDE");
  SceneObject& button = Box("button", {0, 0}, {200, 100}, "duc", &list);
  scene_.StepFrames(1);
  const glm::vec2 at = PixelOf(button);
  Drag(scene_.World, at, at + glm::vec2(10, 0), 1);  // within the threshold
  // The list hears P at the press, before it is known whether a drag will follow. Within the
  // threshold the button keeps its click.
  EXPECT_EQ(Take(), "d-button P-list u-button c-button ");
  Drag(scene_.World, at, at + glm::vec2(60, 0), 2);
  // Past the threshold the list takes over: the button is let go with u but without c, and from
  // then on only the list hears the finger.
  EXPECT_EQ(Take(), "d-button P-list B-list u-button D-list D-list E-list ");
}

// Each case is told as "what finger place", finger 0 being the mouse.
TEST_F(InputTest, TheNewestFingerIsThePointerUnlessAnotherDrags) {
  SceneObject& list = Box("list", {0, 400}, {600, 400}, "BE");
  Box("row", {0, 0}, {600, 400}, "c", &list);
  Box("left", {-200, -300}, {200, 200}, "duc");
  Box("right", {200, -300}, {200, 200}, "ducex");
  scene_.StepFrames(1);
  // From list to end are 100 pixels, enough to begin a drag while staying on the list.
  const std::map<std::string, glm::vec2> places = {
      {"left", {421, 1404}}, {"right", {821, 1404}}, {"list", {621, 704}}, {"end", {621, 604}}};
  const std::map<std::string, InputEvent::Kind> kinds = {{"down", InputEvent::Kind::PointerDown},
                                                         {"move", InputEvent::Kind::PointerMove},
                                                         {"up", InputEvent::Kind::PointerUp},
                                                         {"cancel", InputEvent::Kind::PointerCancel}};
  const std::tuple<const char*, const char*, const char*> cases[] = {
      {"two quick thumbs", "down 1 left down 2 right up 1 left up 2 right",
       "d-left u-left e-right d-right u-right c-right x-right "},
      {"a thumb that rests",
       "down 1 left down 2 right up 2 right move 1 left down 2 right up 2 right up 1 left",
       "d-left u-left e-right d-right u-right c-right x-right e-right d-right u-right c-right x-right "},
      {"a finger that drags", "down 1 list move 1 end down 2 left move 2 right up 2 right up 1 end",
       "B-list E-list "},
      {"one that has dragged and rests", "down 1 list move 1 end wait 1 end down 2 left up 2 left up 1 end",
       "B-list E-list d-left u-left c-left "},
      {"a call", "down 1 left cancel 0 end up 1 left down 0 left cancel 0 end up 0 left",
       "d-left u-left d-left u-left "},
      {"the mouse beside a finger", "down 1 left move 0 right up 1 left move 0 right wait 0 right move 0 end",
       "d-left u-left c-left e-right x-right "}};
  for (const auto& [name, story, expected] : cases) {
    std::istringstream words(story);
    std::string what, place;
    for (int finger = 0; words >> what >> finger >> place;) {
      if (what == "wait") {
        // Finger and place of a "wait" are not used; they only keep the story in groups of three
        // words.
        scene_.StepFrames(60);
        continue;
      }
      InputEvent event{.What = kinds.at(what), .Position = places.at(place)};
      // The mouse is told by leaving the finger empty, not by the number 0.
      if (finger > 0) event.Finger = finger;
      scene_.World.System<InputSystem>().Push(event);
    }
    // Apart from the waits, all events of a story arrive in the same frame and still have to be
    // handled one by one in their order.
    scene_.StepFrames(1);
    EXPECT_EQ(Take(), expected) << name;
  }
}

// As long as the button looks pressed, letting go taps it. In a wide window it is smaller, and so is the way.
TEST_F(InputTest, AFingerThatSlipsOffItsButtonTapsItUntilTheButtonSpringsBack) {
  const UiButton& button = Box("button", {0, 0}, {200, 100}, "c").Add<UiButton>();
  // The layout is scaled by the height of the view: 1104 pixels are half of 2208, so one unit is
  // half a pixel in the wide window.
  for (const float unit : {1.0f, 0.5f}) {  // in pixels
    scene_.World.System<DrawSystem>().SetViewSize(unit == 1 ? glm::ivec2(1242, 2208)
                                                            : glm::ivec2(1920, 1104));
    scene_.StepFrames(1);
    const auto push = [&](InputEvent::Kind what, std::optional<std::int64_t> finger, float below) {
      // 50 is half the button's height, so below counts units from its lower edge and -5 is still
      // inside. The result is the button's state one frame later, once the event has been handled.
      const glm::vec2 place = PixelOf(button.Object()) + glm::vec2(0, 50 + below) * unit;
      scene_.World.System<InputSystem>().Push({.What = what, .Position = place, .Finger = finger});
      scene_.StepFrames(1);
      return button.State() == ControlState::Pressed;
    };
    using enum InputEvent::Kind;
    push(PointerDown, 1, -5);
    EXPECT_TRUE(push(PointerMove, 1, 60));
    push(PointerUp, 1, 60);
    EXPECT_EQ(Take(), "c-button ");
    for (const std::optional<std::int64_t> finger : {std::optional<std::int64_t>(1), {}}) {
      push(PointerDown, finger, -5);
      float below = 0;
      while (push(PointerMove, finger, below)) ++below;
      // Moves down unit by unit until the button springs back. With the tap from 60 units below,
      // this puts the limit for a finger between 60 and 75 units in both windows; the mouse gets
      // less than 5.
      EXPECT_LT(below, finger ? 75 : 5);
      push(PointerUp, finger, below);
      EXPECT_EQ(Take(), "") << (finger ? "finger" : "mouse");
    }
  }
}

TEST_F(InputTest, EnterAndExitFollowThePointerThroughTheHierarchy) {
  SceneObject& panel = Box("panel", {0, 0}, {600, 600}, "ex");
  SceneObject& inner = Box("inner", {0, 0}, {100, 100}, "ex", &panel);
  scene_.StepFrames(1);
  MoveTo(scene_.World, PixelOf(inner) + glm::vec2(200, 0));
  MoveTo(scene_.World, PixelOf(inner));
  // Going on to the inner box does not leave the panel, as the pointer is still over one of its
  // children. On the way out the inner one is left first.
  EXPECT_EQ(Take(), "e-panel e-inner ");
  MoveTo(scene_.World, {5, 5});
  EXPECT_EQ(Take(), "x-inner x-panel ");
}

TEST_F(InputTest, GatesHoldTapsBack) {
  SceneObject& below = Box("below", {0, 0}, {600, 600}, "c");
  SceneObject& popup = scene_.Box("popup", {0, 0}, {600, 600});
  Canvas& canvas = popup.Add<Canvas>();
  CanvasGroup& group = popup.Add<CanvasGroup>();
  Box("above", {0, 0}, {600, 600}, "c", &popup);
  InputSystem& input = scene_.World.System<InputSystem>();
  scene_.StepFrames(1);
  TapAnyway(below);
  EXPECT_EQ(Take(), "c-above ");
  group.SetBlocksTaps(false);
  // With either gate open, the group's or the canvas's, the tap falls through the popup to the box
  // below instead of being lost.
  TapAnyway(below);
  EXPECT_EQ(Take(), "c-below ");
  group.SetBlocksTaps(true);
  canvas.SetTakesTaps(false);
  TapAnyway(below);
  EXPECT_EQ(Take(), "c-below ");
  PressAt(scene_.World, PixelOf(below));
  // Switched off between press and release: the press that had begun brings no click, neither now
  // nor once input is on again.
  input.SetEnabled(false);
  Release(scene_.World, PixelOf(below));
  TapAnyway(below);
  EXPECT_EQ(Take(), "");
  input.SetEnabled(true);
  TapAnyway(below);
  EXPECT_EQ(Take(), "c-below ");
}

TEST_F(InputTest, CardsAreHitWhereTheyAreSeenTurnedOrLifted) {
  const auto card = [&](std::string name, glm::vec3 at) -> SceneObject& {
    SceneObject& object = scene_.World.CreateObject(std::move(name));
    object.SetLocalPosition(at);
    object.Add<TapArea>().SetBox({0, 0}, {2, 3});
    object.Add<Finger>().Listen(&notes_, "d");
    return object;
  };
  SceneObject& far = card("far", {0, 0, 0});
  SceneObject& near = card("near", {1, 0, -0.01f});
  near.SetLocalEulerAngles({0, 180, 0});
  scene_.StepFrames(1);
  // Here both cards lie under the pointer and the one in front wins, though its back is turned. 50
  // pixels to the left of the middle there is only the far one.
  TapAt(scene_.World, {621 + 50, 1104});
  EXPECT_EQ(Take(), "d-near ");
  TapAt(scene_.World, {621 - 50, 1104});
  EXPECT_EQ(Take(), "d-far ");

  // A dimming overlay takes its tap, until it is lifted above.
  scene_.Screen.Get<Canvas>()->SetOrder(10);
  Box("overlay", {0, 0}, {1242, 2208}, "d");
  scene_.StepFrames(1);
  TapAt(scene_.World, {621 - 50, 1104});
  EXPECT_EQ(Take(), "d-overlay ");
  // The canvas covers the whole view with order 10, yet a card sorted into "Top" comes before it,
  // just as it is drawn.
  far.Get<TapArea>()->SetSorting({"Top", 0});
  scene_.StepFrames(1);
  TapAt(scene_.World, {621 - 50, 1104});
  EXPECT_EQ(Take(), "d-far ");
  near.Destroy();
}

TEST_F(InputTest, TheBackKeyAsksByPriority) {
  InputSystem& input = scene_.World.System<InputSystem>();
  bool popupIsOpen = true;
  const auto add = [&](int priority, char name, auto handles) {
    // Each handler notes its letter before it answers, so the notes show who was asked and not
    // only who accepted.
    return input.ListenToBack(priority, [=, this] {
      notes_ += name;
      return handles();
    });
  };
  const Subscription menu = add(1, 'm', [] { return true; });
  Subscription popups = add(5, 'p', [&popupIsOpen] { return popupIsOpen; });
  const Subscription tutorial = add(9, 't', [] { return false; });
  PressKey(scene_.World, "Back");
  // Asked from the highest priority down until one answers true: 9 declines, 5 accepts, and 1 is
  // not asked at all.
  EXPECT_EQ(Take(), "tp");
  popupIsOpen = false;
  PressKey(scene_.World, "Back");
  EXPECT_EQ(Take(), "tpm");
  // An ended subscription is no longer asked, while a closed popup before was still asked and
  // declined.
  popups.End();
  PressKey(scene_.World, "Back");
  EXPECT_EQ(Take(), "tm");
}
