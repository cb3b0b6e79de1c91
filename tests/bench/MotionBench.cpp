#include <benchmark/benchmark.h>

#include "engine/animation/Animator.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/DrawList.h"

using namespace Quorvel;

namespace {

constexpr double frame = 1.0 / 60;

// Each animator moves three nodes by nine tracks.
void AnimatorsStep(benchmark::State& state) {
  Engine engine;
  const auto clips = Json::Parse(R"({ "states": { "Sway": { "frames": 60, "loop": true, "move": {
    ".": { "position.x+": [[0, 0], [30, 1], [60, 0]], "angles.z": [[0, 0], [30, 10, "InOutSin"], [60, 0, "InOutSin"]],
           "scale": [[0, 1], [30, 1.2], [60, 1]] },
    "left": { "position.y": [[0, 0], [60, 1]], "angles.y": [[0, 0], [60, 180]], "scale": [[0, 1], [60, 0.5, "OutBack"]] },
    "right": { "position.y": [[0, 0], [60, 1]], "angles.y": [[0, 0], [60, 180]], "scale": [[0, 1], [60, 0.5, "OutBack"]] } } } } })");
  const ControllerRef controller = engine.System<ControllerSystem>().Read("bench", *clips);
  for (int i = 0; i < state.range(0); ++i) {
    SceneObject& object = engine.CreateObject("object");
    engine.CreateObject("left", &object);
    engine.CreateObject("right", &object);
    object.Add<Animator>().SetController(controller);
  }
  for (auto _ : state) engine.Step(frame);
}
BENCHMARK(AnimatorsStep)->Arg(200)->Unit(benchmark::kMicrosecond);

void ParticlesStepAndDraw(benchmark::State& state) {
  Engine engine;
  std::vector<ParticleSystem*> systems;
  for (int i = 0; i < 10; ++i) {
    ParticleSystem& system = engine.CreateObject("sparks").Add<ParticleSystem>();
    system.Seed = i + 1;
    system.RateOverTime = 0;
    system.Lifetime = 1e6f;
    system.Spin = {-90, 90};
    system.Gravity = 0.1f;
    system.SizeOverLife = Curve({{0, 0}, {0.2f, 1}, {1, 0}});
    system.ColorOverLife = Gradient({{0, {1, 1, 1, 1}}, {1, {1, 0.5f, 0, 0.5f}}});
    system.Emit(static_cast<int>(state.range(0)) / 10);
    systems.push_back(&system);
  }
  DrawList list;
  for (auto _ : state) {
    engine.Step(frame);
    list.Clear();
    list.BeginPass({});
    for (ParticleSystem* system : systems) system->Draw(list);
    benchmark::DoNotOptimize(list.Vertices().data());
  }
}
BENCHMARK(ParticlesStepAndDraw)->Arg(2000)->Unit(benchmark::kMicrosecond);

}  // namespace
