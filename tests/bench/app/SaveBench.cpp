#include <benchmark/benchmark.h>

#include "base/Files.h"
#include "core/AESUtility.h"
#include "player/EncryptedJsonFileStorage.h"
#include "player/PlayerData.h"
#include "player/UserConsumables.h"
#include "player/UserProgress.h"

using namespace Quorvel;

namespace {

// Somebody who has played for years: steps of a hundred worlds, a full album, clubs, missions.
Json StateOfAVeteran() {
  Json state;
  state.Set("levelIndex", 4'000);
  Json& paths = state.Set("progressMap").Set("paths");
  for (int path = 0; path < 100; ++path) {
    Json& steps = paths.Set(fmt::format("{}", path)).Set("smallSteps");
    for (int step = 0; step < 10; ++step)
      steps.Set(fmt::format("{}", step)).Set("silverReward").Set("claimed", true);
  }
  Json& cards = state.Set("collectables").Set("sets");
  for (int set = 0; set < 20; ++set) {
    for (int card = 0; card < 12; ++card) {
      cards.Set(fmt::format("{}", set)).Set(fmt::format("{}", card)).Set("amount", set * card % 7);
    }
  }
  for (const GoodTypes good : {GoodTypes::Gold, GoodTypes::FreePlay, GoodTypes::Undo}) {
    state.Set("goods", state["goods"]).Set(NameOf(good), 12'345);
  }
  return state;
}

// What a save costs the main thread; the disk has its own. To stay below 5 ms.
void SaveOnTheMainThread(benchmark::State& state) {
  const auto folder = std::filesystem::temp_directory_path() / "save-bench";
  Files::SetPersistentFolder(folder);
  AESUtility::SetKeys(EncryptionKeys::Create()).value();
  PlayerData player;
  player.SetFromLocalJson(StateOfAVeteran());
  for (auto _ : state) {
    const auto write = EncryptedJsonFileStorage::SaveLater(player);
    state.PauseTiming();
    write->Wait();
    state.ResumeTiming();
  }
  state.counters["KB"] = static_cast<double>(player.ToLocalJson().Write().size()) / 1024;
  std::filesystem::remove_all(folder);
}
BENCHMARK(SaveOnTheMainThread)->Unit(benchmark::kMillisecond);

}  // namespace
