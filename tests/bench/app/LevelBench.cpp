#include <benchmark/benchmark.h>

#include "app/Program.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/DrawSystem.h"
#include "engine/template/Template.h"
#include "framework/DataFramework.h"
#include "level/GameController.h"

using namespace Quorvel;

namespace {

// The level screen with 60 open cards, three ropes, two clouds and 200 particles.
struct BusyLevel {
  BusyLevel() {
    MakeCamera(World);
    Screen = Instantiate("level/GameController")->Get<GameController>();
    Step(0.1);
    auto level = std::make_shared<GameDefinition>();
    level->Name = "busy";
    level->Board = std::make_shared<BoardDefinition>();
    for (int i = 0; i < 60; ++i) AddCard(*level->Board, i);
    level->Board->ConnectedCardsChain = {{{0, 1, 2}, {1, 1}}, {{20, 21, 22}, {1, 1}}, {{40, 41, 42}, {1, 1}}};
    const int wind = level->Board->Cards.back()->Id;
    level->Board->Clouds = {{wind, {-1.5, 1, 1, 1}}, {wind, {1.5, -1, 1, 1}}};
    Screen->StartLevel(level, {});
    Step(12);
    SceneObject& sparks = World.CreateObject("sparks");
    auto& system = sparks.Add<ParticleSystem>();
    system.MaxCount = 200;
    system.RateOverTime = 200;
    system.Lifetime = 1;
    Step(2);
  }

  static void AddCard(BoardDefinition& board, int id) {
    std::shared_ptr<CardDefinition> card;
    if (id == 59) {  // covered, or it would blow the clouds away
      card = std::make_shared<WindCardDefinition>();
      card->BlockingMyselfCardIds = {58};
    } else if (id % 5 > 2) {  // there are not enough numbers for all
      card = std::make_shared<WildCardDefinition>();
    } else {
      card = std::make_shared<ValueCardDefinition>();
    }
    card->Id = id;
    card->View = {.PosX = id % 10 * 0.55, .PosY = id / 10 * 0.9, .DrawingOrder = id};
    board.Cards.push_back(card);
  }

  void Step(double seconds) {
    for (double time = 0; time < seconds; time += 1.0 / 60) World.Step(1.0 / 60);
  }

  BuiltInTexts Texts{AssetFolders().Packed};
  Engine World{AssetFolders()};
  GameController* Screen = nullptr;
};

// Six cards turn at any time, as after a play.
void BusyBoard(benchmark::State& state) {
  BusyLevel level;
  int frame = 0;
  for (auto _ : state) {
    if (frame++ % 30 == 0) {
      const bool isDown = frame % 60 < 30;
      for (int id = 3; id < 59; id += 10) level.Screen->View().Board().GetCard(id)->ShowShowCard(isDown);
    }
    level.World.Step(1.0 / 60);
  }
  const DrawList& drawn = level.World.System<DrawSystem>().List();
  state.counters["calls"] = static_cast<double>(drawn.Calls().size());
  state.counters["corners"] = static_cast<double>(drawn.Vertices().size());
}

BENCHMARK(BusyBoard)->Unit(benchmark::kMicrosecond);

}  // namespace
