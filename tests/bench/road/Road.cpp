// Starts the game as a player does, in real time, goes to the map and rests there. Says when the first
// picture and Play were there, how much memory that takes, and how busy the resting map keeps a core.

#include <sys/resource.h>
#include <unistd.h>

#include <chrono>
#include <fstream>
#include <iostream>
#include <thread>

#include "app/Program.h"
#include "base/Files.h"
#include "core/Logger.h"
#include "engine/render/DrawSystem.h"
#include "engine/template/Template.h"
#include "framework/DataFramework.h"
#include "player/Lookups.h"
#include "player/UserDataBehaviour.h"
#include "tutorial/PlayedFTUEs.h"
#include "ui/map/MapsPage.h"
#include "ui/title/TitleScreen.h"

using namespace Quorvel;

namespace {

double SecondsSinceBoot() {
  timespec now{};
  clock_gettime(CLOCK_BOOTTIME, &now);
  return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

// As the kernel counts it, so what the loader does belongs to the start.
double SecondsSinceStart() {
  static const double start = [] {
    std::ifstream file("/proc/self/stat");
    std::string text;
    std::getline(file, text);
    std::istringstream fields(text.substr(text.rfind(')') + 2));  // the name may hold spaces
    for (int field = 3; field < 22; ++field) fields >> text;
    double ticks = 0;
    fields >> ticks;
    return ticks / static_cast<double>(sysconf(_SC_CLK_TCK));
  }();
  return SecondsSinceBoot() - start;
}

int Megabytes(std::string_view name) {
  std::ifstream file("/proc/self/status");
  for (std::string line; std::getline(file, line);) {
    if (line.starts_with(name)) return std::stoi(line.substr(name.size() + 1)) / 1024;
  }
  return 0;
}

double ProcessorSeconds() {
  rusage usage{};
  getrusage(RUSAGE_SELF, &usage);
  const auto seconds = [](const timeval& time) {
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_usec) * 1e-6;
  };
  return seconds(usage.ru_utime) + seconds(usage.ru_stime);
}

void Say(std::string_view what, double value, std::string_view unit) {
  std::cout << fmt::format("{:<32}{:>8.2f} {}\n", what, value, unit) << std::flush;
}

// By the clock, and what this thread worked for it: that stays the same on a busy machine.
void SayTime(std::string_view what) {
  timespec worked{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &worked);
  std::cout << fmt::format("{:<32}{:>8.2f} s, {:.2f} s of work\n", what, SecondsSinceStart(),
                           static_cast<double>(worked.tv_sec) + static_cast<double>(worked.tv_nsec) * 1e-9)
            << std::flush;
}

// Comes after the draw system, which is older.
class FirstPicture final : public EngineSystem {
 public:
  static constexpr Phase RunsIn = Phase::Draw;
  explicit FirstPicture(Engine&) {}
  void Step(double) override {
    if (!std::exchange(isThere_, true)) SayTime("first picture");
  }

 private:
  bool isThere_ = false;
};

// Goes along with the game's own frames.
class Watcher : public Component {
  COMPONENT_BODY(Watcher)
 protected:
  void OnFrame() override {
    const double now = SecondsSinceStart();
    if (!isNoBeginner_ && DataFramework::IsNotNull() && Lookups::UserData().IsInitialized()) {
      isNoBeginner_ = true;  // whom the title leads into the first level
      HaveAllFTUEs(Lookups::Progress());
    }
    if (!hasLeft_ && !title_) title_ = GetEngine().FindFirst<TitleScreen>();
    if (!hasLeft_ && title_ && title_->IsReady()) {
      hasLeft_ = true;
      SayTime("Play takes taps");
      title_->OnPlayButtonClicked();
    } else if (hasLeft_ && !title_ && restsSince_ == 0) {
      restsSince_ = now + 8;  // music, pictures and the last answers have come by then
    } else if (restsSince_ != 0 && now > restsSince_ && busyBefore_ < 0) {
      busyBefore_ = ProcessorSeconds();
      picturesBefore_ = Pictures();
      Say("memory on the map", Megabytes("VmRSS:"), "MB");
      Say("most memory so far", Megabytes("VmHWM:"), "MB");
    } else if (busyBefore_ >= 0 && now > restsSince_ + 40) {  // a whole round of the figure
      Say("a core while the map rests", (ProcessorSeconds() - busyBefore_) / (now - restsSince_) * 100, "%");
      if (picturesBefore_ >= 0) Say("pictures drawn meanwhile", Pictures() - picturesBefore_, "");
      GetEngine().Quit();
    }
  }

 private:
  // Counted by the silent back end only.
  int Pictures() const {
    auto* silent = dynamic_cast<SilentBackEnd*>(&GetEngine().System<DrawSystem>().BackEnd());
    return silent ? silent->Pictures : -1;
  }

  Handle<TitleScreen> title_;
  int picturesBefore_ = -1;
  bool hasLeft_ = false, isNoBeginner_ = false;
  double restsSince_ = 0, busyBefore_ = -1;
};
COMPONENT(Watcher, Component, FIELDS())

void Watch(Engine& engine) {
  SceneObject& watcher = engine.CreateObject("watcher");
  engine.KeepAcrossScenes(watcher);
  watcher.Add<Watcher>();
  engine.System<FirstPicture>();
}

int RunInWindow() {
  if (!std::getenv("SDL_VIDEODRIVER")) setenv("SDL_VIDEODRIVER", "offscreen", 1);
  const auto program = Program::Start({});
  if (!program) {
    std::cerr << program.error() << '\n';
    return 1;
  }
  Watch((*program)->World());
  (*program)->OpenScene("Title");
  (*program)->Run();
  return 0;
}

// Without window and drawing library.
int RunSilently() {
  Engine engine{AssetFolders()};
  const BuiltInTexts texts{engine.Options().Packed};
  Files::SetPersistentFolder(std::filesystem::temp_directory_path() / fmt::format("measured-{}", getpid()));
  Logger::Start();
  MakeCamera(engine);
  engine.System<DrawSystem>().SetViewSize({1242, 2208});
  Watch(engine);
  SceneObject& scene = engine.LoadScene("Title");
  engine.SetActiveScene("Title");
  Instantiate("scenes/Title", &scene);
  constexpr double frame = 1.0 / 60;
  for (double next = SecondsSinceBoot(); !engine.IsQuitting(); next += frame) {
    engine.Step(frame);
    std::this_thread::sleep_for(std::chrono::duration<double>(next + frame - SecondsSinceBoot()));
  }
  return 0;
}

}  // namespace

int main(int argc, char** argv) {
  SecondsSinceStart();
  return argc > 1 && std::string_view(argv[1]) == "silent" ? RunSilently() : RunInWindow();
}
