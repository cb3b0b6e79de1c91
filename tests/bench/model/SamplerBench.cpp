#include <benchmark/benchmark.h>

#include "model/sampling/GameSampler.h"

using namespace Quorvel;
using namespace Quorvel::Sampling;

namespace {

// A pyramid-like board of 30 cards without special cards: what most levels are like.
GameDefinition ThirtyCards() {
  GameDefinition level;
  level.Name = "thirty";
  level.Board = std::make_shared<BoardDefinition>();
  constexpr int rows = 5, columns = 6;
  for (int id = 0; id < rows * columns; ++id) {
    auto card = std::make_shared<UnassignedCardDefinition>();
    card->Id = id;
    card->View = {.PosX = static_cast<double>(id % columns), .PosY = static_cast<double>(id / columns)};
    if (id / columns + 1 < rows) {
      card->BlockingMyselfCardIds = {id + columns};
      if (id % columns + 1 < columns) card->BlockingMyselfCardIds.push_back(id + columns + 1);
    }
    level.Board->Cards.push_back(std::move(card));
  }
  return level;
}

// Items are levels. The aim is 20,000 a second on one core, and near-linear growth with the threads.
void AutoPlayedLevels(benchmark::State& state) {
  const GameDefinition level = ThirtyCards();
  const GameSampler sampler{.CurrentCost = {.levelEntry = 100}, .Seed = 1};
  const int threads = static_cast<int>(state.range(0));
  const SampleParameter parameter{.SampleAmount = 1000 * threads, .ThreadCount = threads};
  for (auto _ : state) benchmark::DoNotOptimize(sampler.SampleGame(parameter, {}, level));
  state.SetItemsProcessed(state.iterations() * parameter.SampleAmount);
}
BENCHMARK(AutoPlayedLevels)
    ->Arg(1)
    ->Arg(2)
    ->Arg(4)
    ->Arg(8)
    ->MeasureProcessCPUTime()
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

}  // namespace
