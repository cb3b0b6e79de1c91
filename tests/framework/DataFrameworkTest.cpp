#include <gtest/gtest.h>

#include <thread>

#include "analytics/AnalyticsDataDispatcher.h"
#include "analytics/records/GameRecords.h"
#include "core/Logger.h"
#include "core/services/PreferenceStore.h"
#include "engine/platform/Device.h"
#include "framework/DataFramework.h"
#include "framework/IStartable.h"
#include "framework/MainThreadDispatcher.h"
#include "framework/SystemServices.h"
#include "tests/kit/Complaints.h"
#include "tests/kit/PackedFolder.h"
#include "tests/kit/TemplateFolder.h"

using namespace Quorvel;

namespace {

std::vector<std::string> steps;

// Takes two frames for Start and fails in LateStart when its template says so.
class SlowService : public Component, public IStartable {
  COMPONENT_BODY(SlowService)
 public:
  Routine Start() override {
    steps.push_back(name_ + " starts");
    co_yield nullptr;
    co_yield nullptr;
    steps.push_back(name_ + " is ready");
  }
  Routine LateStart() override {
    if (fails_) throw std::runtime_error("no late start");
    steps.push_back(name_ + " is late");
    co_return;
  }

 protected:
  void OnWake() override { steps.push_back(DataFramework::IsNotNull() ? "found" : "alone"); }

 private:
  std::string name_;
  bool fails_ = false;
};
COMPONENT(SlowService, Component, FIELDS(name_, fails_))

}  // namespace

TEST(Framework, KeepsWhatWasChosenThoughTheGameNeverComesBack) {
  const auto folder = std::filesystem::path(testing::TempDir()) / fmt::format("choices-{}", getpid());
  for (const auto& leave : {std::function([](Engine& game) { game.ReportPause(true); }), {&Engine::Quit}}) {
    Engine game({.Assets = "assets", .Packed = PackedFolder});
    auto& device = game.System<Device>();
    device.SetFolders(folder, folder);
    game.CreateObject("services").Add<SystemServices>();
    const IPreferenceStore& store = *Service<IPreferenceStore>::Get();
    Service<IPreferenceStore>::Get()->SetString("music", "off");
    leave(game);
    device.SetFolders(folder, folder);  // reads what the next start will find
    EXPECT_EQ(store.GetString("music"), "off");
    std::filesystem::remove_all(folder);
  }
}

TEST(Framework, StartsItsServicesOneAfterTheOther) {
  Logger::Start();
  Complaints complaints;
  TemplateFolder folder;
  folder.Write("templates/Core/DataFramework", R"({ "class": "DataFramework", "children": [
    { "name": "addressable", "class": "SlowService", "set": { "name": "assets" } },
    { "name": "userData", "class": "SlowService", "set": { "name": "player", "fails": true } },
    { "name": "spinnerGO" }, { "name": "debugTools" },
    { "name": "mainThreadDispatcher", "class": "MainThreadDispatcher" },
    { "name": "timeSkip" }, { "name": "animationSkip" } ] })");
  steps.clear();
  EXPECT_TRUE(DataFramework::IsNull());
  DataFramework* const framework = DataFramework::Instance();
  EXPECT_EQ(framework, DataFramework::Instance());
  EXPECT_EQ(steps, (std::vector<std::string>{"found", "found"}));
  steps.clear();
  for (int i = 0; i < 10; ++i) folder.World.Step(1.0 / 60);
  EXPECT_EQ(steps, (std::vector<std::string>{"player starts", "player is ready", "assets starts",
                                             "assets is ready", "assets is late"}));
  EXPECT_TRUE(framework->IsStarted());
  EXPECT_TRUE(complaints.Lines.back().contains("no late start"));
  complaints.Lines.clear();  // this template lacks most services
  framework->SetShowSpinner(false);
  EXPECT_FALSE(framework->ShowSpinner());

  folder.World.Quit();
  EXPECT_TRUE(DataFramework::IsNull());
  EXPECT_EQ(DataFramework::Instance(), nullptr);
  EXPECT_NE(complaints.Take().find("On Quitting the game"), std::string::npos);
  DataFramework::QuitCancelled();
  EXPECT_EQ(DataFramework::Instance(), framework);
}

// A start that hangs can only be found from outside when every stage is reported.
TEST(Framework, ReportsHowFarItsStartHasCome) {
  struct Reports : AnalyticsDataDispatcherBase {
    explicit Reports(AnalyticsDataDispatcher& analytics) : AnalyticsDataDispatcherBase(analytics) {
      analytics.InitializationStateChanged.Subscribe(
          this, "Reports", [this](AnalyticsInitializationStateData& data, const auto&) {
            if (data.Object() == "DataFramework") States.push_back(data.State().value());
          });
      InvokeMissingEvents();
    }
    std::vector<InitializationState> States;
  };
  Logger::Start();
  Complaints complaints;
  Engine engine({.Assets = "assets", .Packed = PackedFolder});
  DataFramework& framework = *DataFramework::Instance();
  Reports reports(framework.AnalyticsDataDispatcher());
  for (int frame = 0; frame < 100'000 && !framework.IsStarted(); ++frame) engine.Step(1.0 / 60);
  using enum InitializationState;
  EXPECT_EQ(reports.States, (std::vector{Awakening, Awakened, Starting, Started}));
}

TEST(Framework, BringsWorkToTheMainThread) {
  Logger::Start();
  Complaints complaints;
  Engine engine;
  auto& dispatcher = engine.CreateObject("dispatcher").Add<MainThreadDispatcher>();
  std::vector<int> order;
  const auto add = [&](int number) { return [&order, number] { order.push_back(number); }; };
  std::thread([&] { Service<IMainThreadDispatcher>::Get()->Enqueue(add(1)); }).join();
  dispatcher.Enqueue([&] {
    // Another thread may need the dispatcher while the main thread waits for it.
    std::thread([&] { dispatcher.Enqueue(add(2)); }).join();
  });
  dispatcher.Enqueue([] { throw std::runtime_error("broken"); });
  dispatcher.Enqueue(add(3));
  Subscription hook = dispatcher.AddUpdateHook([&] { order.push_back(0); });
  engine.Step(0.1);
  EXPECT_EQ(order, (std::vector<int>{1, 0}));
  hook.End();
  for (int i = 0; i < 3; ++i) engine.Step(0.1);
  EXPECT_EQ(order, (std::vector<int>{1, 0, 3, 2}));
  EXPECT_NE(complaints.Take().find("broken"), std::string::npos);
}
