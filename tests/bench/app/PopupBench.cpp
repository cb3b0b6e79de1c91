#include <benchmark/benchmark.h>

#include "app/Program.h"
#include "core/Logger.h"
#include "engine/ui/Canvas.h"
#include "framework/DataFramework.h"
#include "presentation/popups/MessagePopups.h"
#include "presentation/popups/PopupManager.h"
#include "presentation/popups/PopupSettings.h"

using namespace Quorvel;

namespace {

// From the call until the player sees something of a popup that was never open before. To stay within two
// frames, which last 33 ms together.
template <class T>
void FirstShow(benchmark::State& state) {
  Logger::Start();
  Log::SetEcho(false);
  int frames = 0;
  for (auto _ : state) {
    state.PauseTiming();
    {
      Engine engine(AssetFolders());
      MakeCamera(engine);
      DataFramework* services = DataFramework::Instance();
      for (int frame = 0; frame < 10'000 && !services->IsStarted(); ++frame) engine.Step(1.0 / 60);
      PopupManager& popups = PopupManager::Instance();
      state.ResumeTiming();
      const T* popup = popups.ShowPopup<T>();
      for (int frame = 0; frame < 600; ++frame) {
        engine.Step(1.0 / 60);
        ++frames;
        if (popup->Object().IsActive() && popup->PopupCanvasGroup()->Alpha() > 0) break;
      }
      state.PauseTiming();
    }
    state.ResumeTiming();
  }
  state.counters["frames"] = benchmark::Counter(frames, benchmark::Counter::kAvgIterations);
}
BENCHMARK(FirstShow<PopupMessage>)->Unit(benchmark::kMillisecond)->Iterations(10);
BENCHMARK(FirstShow<PopupSettings>)->Unit(benchmark::kMillisecond)->Iterations(10);

}  // namespace
