// Fills the sticker album many times over: how far four kinds of players get in its time.
//
//   measure_album
#include <fmt/format.h>

#include "base/Files.h"
#include "base/Records.h"
#include "model/sampling/CollectablesSampler.h"

using namespace Quorvel;

namespace {

using Kind = CollectablesModel::CardPack::Kind;
constexpr int samples = 3000, packsPerSession = 2;
constexpr float days = 28;

struct Player {
  const char* Finishes;
  std::vector<std::pair<Kind, float>> Packs;  // a day
};
// A pack for three missions and one for each three more; Basic ones lie in the star chest.
const Player players[] = {
    {"three missions a day", {{Kind::Normal, 1}}},
    {"three, and six on every other day", {{Kind::Basic, 0.5f}, {Kind::Normal, 1}, {Kind::Rare, 0.5f}}},
    {"six", {{Kind::Basic, 0.5f}, {Kind::Normal, 1}, {Kind::Rare, 1}}},
    {"all nine", {{Kind::Basic, 0.5f}, {Kind::Normal, 1}, {Kind::Rare, 1}, {Kind::Epic, 1}}}};

}  // namespace

int main() {
  const auto document = Files::ReadJson(GAME_ASSETS_FOLDER "/config/gameConfiguration/album.json");
  if (!document) {
    fmt::print(stderr, "{}\n", document.error());
    return 1;
  }
  const Collectables album = FromJson<Collectables>((*document)["collectables"]);
  fmt::print("{:<36}{:>12}{:>16}{:>14}\n", "missions", "full album", "complete sets", "free plays");
  for (const Player& player : players) {
    std::vector<CollectablesSampler::PacksPerDay> packs;
    for (const auto& [kind, perDay] : player.Packs) {
      for (const auto& pack : album.overallRewardPacks) {
        if (pack.type == kind) packs.push_back({pack, perDay});
      }
    }
    const auto result = CollectablesSampler::SampleDays(packs, packsPerSession, days, samples, album);
    float complete = 0;
    for (const auto& [set, percent] : result.SetsDone) complete += percent / 100;
    fmt::print("{:<36}{:>10.0f} %{:>16.1f}{:>14.1f}\n", player.Finishes,
               result.SetsCountDone.at(static_cast<int>(album.sets.size())), complete,
               result.FreeplaysGranted.Average());
  }
  return 0;
}
