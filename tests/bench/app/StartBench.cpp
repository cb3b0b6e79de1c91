#include <benchmark/benchmark.h>

#include "app/Program.h"
#include "core/Logger.h"
#include "framework/config/GameConfiguration.h"
#include "framework/DataFramework.h"

using namespace Quorvel;

namespace {

struct NewPlayer : PlayerFacts {
  int LevelIndex() const override { return 0; }
};

}  // namespace

// From nothing to all services started, with the whole configuration. Frames follow one another at once.
static void Start(benchmark::State& state) {
  Logger::Start();
  Log::SetEcho(false);
  for (auto _ : state) {
    Engine engine(AssetFolders());
    DataFramework* framework = DataFramework::Instance();
    for (int frame = 0; frame < 10'000 && !framework->IsStarted(); ++frame) engine.Step(1.0 / 60);
    if (!framework->IsStarted()) state.SkipWithError("the services don't start");
  }
}
BENCHMARK(Start)->Unit(benchmark::kMillisecond);

static void ReadConfiguration(benchmark::State& state) {
  Logger::Start();
  Engine engine(AssetFolders());
  DataFramework::Instance();  // for the packed texts
  NewPlayer player;
  for (auto _ : state) {
    GameConfiguration configuration(player);
    configuration.LoadBaseConfig();
    benchmark::DoNotOptimize(configuration.Configuration());
  }
}
BENCHMARK(ReadConfiguration)->Unit(benchmark::kMillisecond);
