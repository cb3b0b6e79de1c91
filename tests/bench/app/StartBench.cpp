#include <benchmark/benchmark.h>

#include "app/Program.h"
#include "core/Logger.h"
#include "framework/DataFramework.h"
#include "player/configuration/GameConfigBehaviour.h"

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
    if (framework->GameConfig().GameConfiguration()->progressMap.paths.empty())
      state.SkipWithError("no configuration");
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

// The frames in which an answer of the local servers is made, comes and is applied.
static void TakeAnswer(benchmark::State& state) {
  Logger::Start();
  Log::SetEcho(false);
  Engine engine(AssetFolders());
  DataFramework* framework = DataFramework::Instance();
  const auto play = [&](const auto& isDone) {
    for (int frame = 0; frame < 10'000 && !isDone(); ++frame) engine.Step(1.0 / 60);
    if (!isDone()) state.SkipWithError("no answer");
  };
  play([&] {
    return framework->IsStarted() && !framework->GameConfig().ConfigLoader().GettingConfiguration();
  });
  GameConfigLoader& loader = framework->GameConfig().ConfigLoader();
  for (auto _ : state) {
    loader.TryToGetConfiguration();
    play([&] { return !loader.GettingConfiguration(); });
  }
}
BENCHMARK(TakeAnswer)->Unit(benchmark::kMillisecond);
