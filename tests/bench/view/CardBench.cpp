#include <benchmark/benchmark.h>

#include "engine/render/DrawSystem.h"
#include "tests/view/LevelScene.h"

using namespace Quorvel;
using namespace Quorvel::View;

namespace {

struct FullBoard : LevelScene {
  FullBoard() {
    SceneObject& eye = World.CreateObject("camera");
    eye.SetLocalPosition({0, 0, -20});
    eye.Add<Camera>().SetSize(11.04f);
    for (int i = 0; i < 60; ++i) {
      CardView& card =
          Add(i, -4.5f + 1.f * static_cast<float>(i % 10), 5 - 1.5f * static_cast<float>(i / 10));
      if (i % 3) card.ShowShowCard(false);
    }
    World.System<DrawSystem>();
    Wait(1);
  }
  void Report(benchmark::State& state) {
    const DrawList& drawn = World.System<DrawSystem>().List();
    state.counters["calls"] = static_cast<double>(drawn.Calls().size());
    state.counters["corners"] = static_cast<double>(drawn.Vertices().size());
  }
};

void RestingCards(benchmark::State& state) {
  FullBoard board;
  for (auto _ : state) board.World.Step(1.0 / 60);
  board.Report(state);
}

// Six cards turn all the time, and so the whole picture is drawn anew.
void TurningCards(benchmark::State& state) {
  FullBoard board;
  int frame = 0;
  for (auto _ : state) {
    if (frame++ % 30 == 0) {
      for (int id = 0; id < 60; id += 10) board.Board.GetCard(id)->ShowShowCard(frame % 60 > 30);
    }
    board.World.Step(1.0 / 60);
  }
  board.Report(state);
}

// What a level start costs, without the model.
void MakingCards(benchmark::State& state) {
  for (auto _ : state) {
    state.PauseTiming();
    LevelScene level;
    level.Add(0, 0, 0);  // reads the files
    state.ResumeTiming();
    for (int i = 1; i <= 60; ++i) level.Add(i, 0, 0);
  }
}

BENCHMARK(MakingCards)->Unit(benchmark::kMillisecond);
BENCHMARK(RestingCards);
BENCHMARK(TurningCards);

}  // namespace
