#include <gtest/gtest.h>
#include <SDL.h>

#include "base/Files.h"
#include "base/Log.h"
#include "engine/platform/Window.h"
#include "tests/kit/Complaints.h"

using namespace Quorvel;

namespace {

std::filesystem::path EmptyFolder(const std::string& name) {
  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / fmt::format("{}-{}", name, getpid());
  std::filesystem::remove_all(folder);
  return folder;
}

struct PauseWatcher : Component {
  COMPONENT_BODY(PauseWatcher)
 public:
  std::string Calls;

 protected:
  void OnFocus(bool hasFocus) override { Calls += hasFocus ? "focus " : "unfocus "; }
  void OnPause(bool isPaused) override { Calls += isPaused ? "pause " : "resume "; }
  void OnQuit() override { Calls += "quit "; }
};

void PushWindowEvent(int event) {
  SDL_Event pushed{};
  pushed.type = SDL_WINDOWEVENT;
  pushed.window.event = static_cast<Uint8>(event);
  SDL_PushEvent(&pushed);
}
void Push(Uint32 type, int key = 0) {
  SDL_Event pushed{};
  pushed.type = type;
  if (type == SDL_KEYDOWN) pushed.key.keysym.sym = key;
  if (type == SDL_MOUSEBUTTONDOWN || type == SDL_MOUSEBUTTONUP) pushed.button.button = SDL_BUTTON_LEFT;
  SDL_PushEvent(&pushed);
}

// A clock that ticks, then a tap.
struct QuietScene : Component {
  COMPONENT_BODY(QuietScene)
 public:
  double StepAfterTick = 0, StepOfTap = 0;

 protected:
  void OnFrame() override {
    Engine& engine = GetEngine();
    const double step = engine.UnscaledDeltaTime();
    if (engine.TakeChanged()) still_ = 0;  // nobody draws
    still_ += step;
    if (StepAfterTick > 0) {
      StepOfTap = step;
      engine.Quit();
    } else if (hasTicked_ && still_ > 0.3) {
      StepAfterTick = step;
      Push(SDL_MOUSEBUTTONDOWN);
    } else if (!hasTicked_ && still_ > 0.9) {
      hasTicked_ = true;
      engine.MarkChanged();
    }
  }

 private:
  double still_ = 0;
  bool hasTicked_ = false;
};

Routine QuitNextFrame(Engine* engine) {
  co_yield nullptr;
  engine->Quit();
}
Routine CountFrames(int* frames) {
  for (;; ++*frames) co_yield nullptr;
}

}  // namespace

COMPONENT(PauseWatcher, Component)
COMPONENT(QuietScene, Component)

// Services say goodbye in OnQuit, so whoever counts on them must not be called any more, not even in the same
// frame.
TEST(Engine, CallsNobodyOnceItHasQuit) {
  for (const bool isAway : {false, true}) {
    Engine engine;
    auto& watcher = engine.CreateObject("watcher").Add<PauseWatcher>();
    int frames = 0;
    if (isAway) engine.ReportFocus(false);
    watcher.StartRoutine(QuitNextFrame(&engine));
    watcher.StartRoutine(CountFrames(&frames));
    for (int i = 0; i < 3; ++i) engine.Step(0.1);
    EXPECT_EQ(watcher.Calls, "unfocus quit ") << "each once";
    EXPECT_EQ(frames, 0);
  }
}

TEST(PreferenceFile, OutliveTheProgramAndSurviveADamagedFile) {
  const std::filesystem::path folder = EmptyFolder("preferences");
  const std::filesystem::path file = folder / "preferences.json";
  {
    PreferenceFile preferences(file);
    preferences.Set("name", "Zoë \xff\"\n");  // with a broken byte, as old systems leave them
    preferences.Set("gone", "x");
    preferences.Remove("gone");
    ASSERT_TRUE(preferences.Flush());
    preferences.Set("name", "not flushed");
  }
  EXPECT_EQ(PreferenceFile(file).Get("name"), "Zoë \uFFFD\"\n");
  EXPECT_FALSE(PreferenceFile(file).Has("gone"));

  ASSERT_TRUE(Files::Write(file, "{\"name\":"));
  Complaints heard;
  PreferenceFile damaged(file);
  EXPECT_EQ(heard.Lines.size(), 1u);
  EXPECT_TRUE(heard.Take().starts_with("preferences cannot be read"));
  EXPECT_FALSE(damaged.Has("name"));
  damaged.Set("new", "1");
  ASSERT_TRUE(damaged.Flush());
  EXPECT_EQ(Files::Read(folder / "preferences.json.damaged-1"), "{\"name\":");
  std::filesystem::remove_all(folder);
}

TEST(Device, OpensOnlyWebAndMailAddresses) {
  Engine engine;
  Device& device = engine.System<Device>();
  std::vector<std::string> opened;
  device.Connect({.OpenAddress = [&](const std::string& address) {
    opened.push_back(address);
    return true;
  }});
  EXPECT_TRUE(device.OpenAddress("HTTPS://example.com/a?b=1&c='d'"));
  EXPECT_TRUE(device.OpenAddress("mailto:help@example.com"));
  Complaints heard;
  const std::pair<const char*, const char*> cases[] = {{"", ""},
                                                       {"file:///etc/passwd", "file"},
                                                       {"/usr/bin/true", ""},
                                                       {"javascript:alert(1)", "javascript"},
                                                       {"--help", ""},
                                                       {"https://", "https"}};
  for (const auto& [refused, kind] : cases) {
    EXPECT_FALSE(device.OpenAddress(refused)) << refused;
    EXPECT_TRUE(heard.Take().contains(fmt::format("\"{}\"", kind))) << refused;
  }
  EXPECT_EQ(opened.size(), 2u);
}

// The system may let a finger speak as a mouse too, and the mouse as a finger.
TEST(GameLoop, HearsATouchDragOrClickOnce) {
  SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
  const auto window = Window::Open("test", {90, 160});
  ASSERT_TRUE(window) << window.error();
  Engine engine;
  GameLoop loop(engine, **window);
  std::string heard;
  loop.OnInput = [&](const InputEvent& event) {
    heard += fmt::format("{} at {},{} by {}; ", static_cast<int>(event.What), event.Position.x,
                         event.Position.y, event.Finger ? *event.Finger : -1);
  };
  const auto push = [](Uint32 type, SDL_TouchID touch, Uint32 mouse) {
    SDL_Event finger{}, other{};
    finger.tfinger = {.type = type, .touchId = touch, .fingerId = 7, .x = 0.5f, .y = 0.25f};
    if (type == SDL_FINGERMOTION) {
      other.motion = {.type = SDL_MOUSEMOTION, .which = mouse, .x = 9, .y = 8};
    } else {
      const bool isDown = type == SDL_FINGERDOWN;
      other.button = {.type = static_cast<Uint32>(isDown ? SDL_MOUSEBUTTONDOWN : SDL_MOUSEBUTTONUP),
                      .which = mouse,
                      .button = SDL_BUTTON_LEFT,
                      .x = 9,
                      .y = 8};
    }
    SDL_PushEvent(&finger);
    SDL_PushEvent(&other);
  };
  SDL_FlushEvents(SDL_FIRSTEVENT, SDL_LASTEVENT);
  for (const Uint32 type : {SDL_FINGERDOWN, SDL_FINGERMOTION, SDL_FINGERUP}) push(type, 1, SDL_TOUCH_MOUSEID);
  for (const Uint32 type : {SDL_FINGERDOWN, SDL_FINGERMOTION, SDL_FINGERUP}) push(type, SDL_MOUSE_TOUCHID, 0);
  Push(SDL_QUIT);
  loop.Run();
  EXPECT_EQ(heard,
            "0 at 45,40 by 7; 1 at 45,40 by 7; 2 at 45,40 by 7; "
            "0 at 9,8 by -1; 1 at 9,8 by -1; 2 at 9,8 by -1; ");
}

TEST(GameLoop, HandsOnWhatThePlayerAndTheSystemDoAndRestsWhileHidden) {
  SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
  const auto window = Window::Open("test", {90, 160});
  ASSERT_TRUE(window) << window.error();
  EXPECT_FALSE((*window)->HasDisplay());
  Engine engine;
  auto& watcher = engine.CreateObject("watcher").Add<PauseWatcher>();
  const std::filesystem::path folder = EmptyFolder("hidden");
  engine.System<Device>().SetFolders(folder, folder);
  engine.System<Device>().Prefs().Set("music", "off");
  const Subscription lowMemory = engine.System<Device>().OnLowMemory.Subscribe([&] {
    watcher.Calls += "low-memory ";
    EXPECT_TRUE(std::filesystem::exists(folder / "preferences.json")) << "the system may end it any time";
  });
  engine.System<Device>().Connect(
      {.KeepAwake = [&](bool stayAwake) { watcher.Calls += stayAwake ? "awake " : "sleepy "; }});

  GameLoop loop(engine, **window);
  loop.OnResized = [&](glm::ivec2 size) { watcher.Calls += fmt::format("{}x{} ", size.x, size.y); };
  std::int64_t framesWhenHidden = -1;
  loop.OnInput = [&](const InputEvent& event) {
    using Kind = InputEvent::Kind;
    if (event.What == Kind::PointerDown) watcher.Calls += "down ";
    if (event.What == Kind::PointerUp) watcher.Calls += "up ";
    if (event.What == Kind::PointerCancel) watcher.Calls += "cancel ";
    if (event.What == Kind::Key) watcher.Calls += event.Text + " ";
    if (event.What == Kind::Back) watcher.Calls += "back ";
    if (event.What == Kind::Text) watcher.Calls += event.Text + " ";
    if (event.What == Kind::Wheel) watcher.Calls += fmt::format("wheel {} ", event.Amount.y);
  };
  SDL_FlushEvents(SDL_FIRSTEVENT, SDL_LASTEVENT);
  Push(SDL_MOUSEBUTTONDOWN);
  PushWindowEvent(SDL_WINDOWEVENT_FOCUS_LOST);
  PushWindowEvent(SDL_WINDOWEVENT_MINIMIZED);
  Push(SDL_APP_LOWMEMORY);
  std::thread waker([&] {  // the loop sleeps until the window comes back
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    framesWhenHidden = engine.FrameCount();
    PushWindowEvent(SDL_WINDOWEVENT_RESTORED);
    PushWindowEvent(SDL_WINDOWEVENT_FOCUS_GAINED);
    Push(SDL_APP_WILLENTERBACKGROUND);  // on phones
    Push(SDL_APP_DIDENTERFOREGROUND);
    SDL_Event typed{}, turned{};
    typed.text = {.type = SDL_TEXTINPUT, .text = "rose"};
    turned.wheel = {.type = SDL_MOUSEWHEEL, .preciseY = 2};
    SDL_PushEvent(&typed);
    SDL_PushEvent(&turned);
    Push(SDL_KEYDOWN, SDLK_RETURN);
    Push(SDL_KEYDOWN, SDLK_ESCAPE);
    Push(SDL_QUIT);
    PushWindowEvent(SDL_WINDOWEVENT_FOCUS_GAINED);  // by a tap on "Quit" in the desktop's own menu
  });
  loop.Run();
  waker.join();
  EXPECT_EQ(watcher.Calls,
            "90x160 down cancel sleepy unfocus pause low-memory resume awake focus pause resume rose wheel 2 "
            "Return back unfocus quit ");
  EXPECT_LE(framesWhenHidden, 1);

  watcher.Calls.clear();
  Device& device = engine.System<Device>();
  device.KeepAwake(false);
  device.SetFocus(true);
  device.SetFocus(false);
  device.KeepAwake(true);
  EXPECT_EQ(watcher.Calls, "sleepy sleepy sleepy sleepy ") << "it takes both to keep the screen on";
}

TEST(GameLoop, RestsBetweenTheTicksOfAClockAndBeginsWhatATapStartsAtItsBeginning) {
  SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
  const auto window = Window::Open("test", {90, 160});
  ASSERT_TRUE(window) << window.error();
  Engine engine;
  const auto& scene = engine.CreateObject("scene").Add<QuietScene>();
  SDL_FlushEvents(SDL_FIRSTEVENT, SDL_LASTEVENT);
  GameLoop(engine, **window).Run();
  EXPECT_GT(scene.StepAfterTick, 0.09);  // ten a second
  EXPECT_LT(scene.StepOfTap, 0.02);
}
