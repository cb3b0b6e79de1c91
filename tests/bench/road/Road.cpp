// Starts the game as a player does, in real time, goes to the place that is named (title, lesson, map or
// level) and rests there. Says when the first picture and Play were there, how much memory that takes, and
// how busy the game keeps a core while nobody touches it; of a level also the longest frame while it opens.
// "evening" is somebody further on with a large window: he rests on his map and opens two levels, for the
// second of which nothing should have to be loaded again.

#include <sys/resource.h>
#include <unistd.h>

#include <chrono>
#include <fstream>
#include <iostream>
#include <thread>

#include "app/Program.h"
#include "base/Files.h"
#include "commands/Commands.h"
#include "core/Logger.h"
#include "engine/render/DrawSystem.h"
#include "engine/template/Template.h"
#include "framework/DataFramework.h"
#include "level/GameController.h"
#include "level/PopupEndgameNew.h"
#include "meta/offers/PopupOfferWarning.h"
#include "player/Lookups.h"
#include "player/UserDataBehaviour.h"
#include "player/UserProgress.h"
#include "presentation/popups/MessagePopups.h"
#include "presentation/popups/PopupManager.h"
#include "tutorial/FTUEManager.h"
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

// Without the files of the libraries, most of which is the software that draws.
int OwnMegabytes() {
  const std::string program = std::filesystem::read_symlink("/proc/self/exe");
  std::ifstream file("/proc/self/smaps");
  bool isOwn = false;
  int kilobytes = 0;
  for (std::string line; std::getline(file, line);) {
    if (line.contains('-') && line.find('-') < line.find(' ')) {  // a new mapping, with its file at the end
      const std::size_t name = line.find('/');
      isOwn = name == std::string::npos || line.substr(name) == program;
    } else if (isOwn && line.starts_with("Rss:")) {
      kilobytes += std::stoi(line.substr(4));
    }
  }
  return kilobytes / 1024;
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

double ThreadSeconds() {
  timespec worked{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &worked);
  return static_cast<double>(worked.tv_sec) + static_cast<double>(worked.tv_nsec) * 1e-9;
}

// That this thread was given: some machines need longer to make one than others for all the rest.
long NewPages() {
  rusage usage{};
  getrusage(RUSAGE_THREAD, &usage);
  return usage.ru_minflt;
}

// By the clock, and what this thread worked for it: that stays the same on a busy machine.
void SayTime(std::string_view what) {
  std::cout << fmt::format("{:<32}{:>8.2f} s, {:.2f} s of work\n", what, SecondsSinceStart(), ThreadSeconds())
            << std::flush;
}

// The first system of a frame and, after the draw system, its last one.
class FrameBegin final : public EngineSystem {
 public:
  static constexpr Phase RunsIn = Phase::Input;
  explicit FrameBegin(Engine&) {}
  void Step(double) override { Time = SecondsSinceBoot(), Work = ThreadSeconds(), Pages = NewPages(); }

  double Time = 0, Work = 0;
  long Pages = 0;
};
class FrameEnd final : public EngineSystem {
 public:
  static constexpr Phase RunsIn = Phase::Draw;
  explicit FrameEnd(Engine& engine) : begin_(engine.System<FrameBegin>()) {}
  void Step(double) override {
    if (!std::exchange(hasPicture_, true)) SayTime("first picture");
    Longest = std::max(Longest, SecondsSinceBoot() - begin_.Time);
    MostWork = std::max(MostWork, {ThreadSeconds() - begin_.Work, NewPages() - begin_.Pages});
  }
  void Forget() { Longest = 0, MostWork = {}; }

  double Longest = 0;
  std::pair<double, long> MostWork;  // of one frame, and its new pages

 private:
  const FrameBegin& begin_;
  bool hasPicture_ = false;
};

// Goes along with the game's own frames.
class Watcher : public Component {
  COMPONENT_BODY(Watcher)
 public:
  void GoTo(std::string place) { StartRoutine(Go(std::move(place)), RoutineTime::Unscaled); }

 private:
  Routine Go(std::string place) {
    co_yield Commands::WaitWhile(
        [] { return DataFramework::IsNull() || !Lookups::UserData().IsInitialized(); });
    if (place == "lesson") {  // the title leads a beginner into it
      co_yield Commands::WaitWhile(
          [] { return FTUEManager::IsNull() || !FTUEManager::Instance().AwaitedTap(); });
    } else {
      HaveAllFTUEs(Lookups::Progress());
      if (place == "evening") Lookups::Progress().SetOldLevelIndex(30);
      co_yield Commands::WaitWhile([this] { return !Title() || !Title()->IsReady(); });
      SayTime("Play takes taps");
    }
    if (place == "map" || place == "level" || place == "evening") {
      Title()->OnPlayButtonClicked();
      co_yield Commands::WaitWhile([this] { return Title() != nullptr; });
    }
    co_yield Commands::WaitForSeconds(8);  // music, pictures and the last answers have come by then
    if (place == "evening") co_yield ClosePopups();
    if (place == "level") co_yield OpenLevel();
    co_yield Rest();
    if (place == "evening") {
      co_yield OpenLevel();
      co_yield LeaveLevel();
      co_yield OpenLevel();
    }
    GetEngine().Quit();
  }

  Routine OpenLevel() {
    FrameEnd& frames = GetEngine().System<FrameEnd>();
    frames.Forget();
    MapsPage::Instance()->StartLevel(1);
    co_yield Commands::WaitForSeconds(8);
    const auto [work, pages] = frames.MostWork;
    std::cout << fmt::format("{:<32}{:>8.1f} ms, {:.1f} ms of work with {} new pages\n",
                             "longest frame of its opening", frames.Longest * 1000, work * 1000, pages);
  }

  Routine LeaveLevel() {
    GetEngine().FindFirst<GameController>()->OnQuitButtonClicked();
    co_yield Commands::WaitWhile([] { return !PopupManager::Instance().GetCurrentPopup(); });
    // Where the chest has something to lose, as in weeks of the flower festival, the end itself asks.
    if (auto* end = PopupManager::Instance().GetPopup<PopupEndgameNew>()) {
      end->OnExitButtonClicked();
    } else {
      PopupManager::Instance().GetPopup<PopupYesNo>()->OnYesButtonClicked();
    }
    co_yield Commands::WaitForSeconds(8);
    co_yield ClosePopups();
  }

  Routine ClosePopups() {
    for (int calm = 0; calm < 5; ++calm) {
      if (PopupBase* popup = PopupManager::Instance().GetCurrentPopup()) {
        auto* question = dynamic_cast<PopupOfferWarning*>(popup);
        question ? question->CloseOffer() : popup->OnCloseButtonClicked();
        calm = 0;
      }
      co_yield Commands::WaitForSeconds(1);
    }
  }

  Routine Rest() {
    Say("memory", OwnMegabytes(), "MB");
    const double start = SecondsSinceBoot(), busyBefore = ProcessorSeconds();
    const auto stepsBefore = static_cast<double>(GetEngine().FrameCount());
    const int picturesBefore = Pictures();
    co_yield Commands::WaitForSeconds(40);  // a whole round of the figure on the map
    const double seconds = SecondsSinceBoot() - start;
    Say("a core at rest", (ProcessorSeconds() - busyBefore) / seconds * 100, "%");
    Say("steps", (static_cast<double>(GetEngine().FrameCount()) - stepsBefore) / seconds, "a second");
    if (picturesBefore >= 0) Say("pictures drawn meanwhile", Pictures() - picturesBefore, "");
  }

  TitleScreen* Title() const { return GetEngine().FindFirst<TitleScreen>(); }
  // Counted by the silent back end only.
  int Pictures() const {
    auto* silent = dynamic_cast<SilentBackEnd*>(&GetEngine().System<DrawSystem>().BackEnd());
    return silent ? silent->Pictures : -1;
  }
};
COMPONENT(Watcher, Component, FIELDS())

void Watch(Engine& engine, const std::string& place) {
  SceneObject& watcher = engine.CreateObject("watcher");
  engine.KeepAcrossScenes(watcher);
  watcher.Add<Watcher>().GoTo(place);
  engine.System<FrameEnd>();
}

int RunInWindow(const std::string& place, const ProgramOptions& options) {
  const auto program = Program::Start(options);
  if (!program) {
    std::cerr << program.error() << '\n';
    return 1;
  }
  if (!(*program)->View().HasDisplay()) std::cout << "There is no display: nothing is drawn.\n";
  Watch((*program)->World(), place);
  (*program)->OpenScene("Title");
  (*program)->Run();
  return 0;
}

// Without window and drawing library.
int RunSilently(const std::string& place) {
  Engine engine{AssetFolders()};
  const BuiltInTexts texts{engine.Options().Packed};
  Files::SetPersistentFolder(std::filesystem::temp_directory_path() / fmt::format("measured-{}", getpid()));
  Logger::Start();
  MakeCamera(engine);
  engine.System<DrawSystem>().SetViewSize({1242, 2208});
  Watch(engine, place);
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
  const std::vector<std::string> arguments(argv + 1, argv + argc);
  const std::string place = arguments.empty() ? "map" : arguments[0];
  const bool isSilent = arguments.size() == 2 && arguments[1] == "silent", isLarge = place == "evening";
  const bool isKnown = place == "title" || place == "lesson" || place == "map" || place == "level" || isLarge;
  if (!isKnown || arguments.size() > (isSilent ? 2 : 1)) {
    std::cerr << "bench_road [title | lesson | map | level | evening] [silent]\n";
    return 1;
  }
  if (isSilent) return RunSilently(place);
  return RunInWindow(place, isLarge ? ProgramOptions{.Size = {1242, 2208}} : ProgramOptions());
}
