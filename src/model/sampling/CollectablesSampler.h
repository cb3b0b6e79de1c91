#pragma once

#include <future>
#include <map>

#include "core/types/Collectables.h"
#include "model/album/PackDraw.h"
#include "model/sampling/SampleResult.h"

// Opens packs of an album over and over, to find out how long it takes to fill. Runs share nothing, and read
// the album only.
namespace Quorvel::CollectablesSampler {

struct PackCollectablesSamplerResult {
  explicit PackCollectablesSamplerResult(std::size_t sets) : SetsFilledByPacksCount(sets) {}

  // Sample: the packs until 1, 2 ... sets were complete. A pack that completes two at once skips a number.
  // SampleDays: by set, how many percent of it were held.
  std::vector<Sampling::ResultList> SetsFilledByPacksCount;
  Sampling::ResultList FreeplaysGranted;  // by all spare stickers
  // SampleDays, in percent of the samples: by set, whether it was complete; by number, whether so many were.
  std::map<int, float> SetsDone, SetsCountDone;
};

struct PacksPerDay {
  CollectablesModel::CardPack Pack;
  float Count = 0;
};

PackCollectablesSamplerResult Sample(const CollectablesModel::CardPack& pack, std::int64_t samplesSize,
                                     const Collectables& config, int maxCardPacksToUsePerSample);
// A new generator after each session, as the game has one for each start.
PackCollectablesSamplerResult SampleDays(const std::vector<PacksPerDay>& packsPerDay, int packsPerSession,
                                         float days, std::int64_t samplesSize, const Collectables& config);

// The same on another thread. The album must outlive the run.
using Task = std::future<PackCollectablesSamplerResult>;
Task SampleTask(const CollectablesModel::CardPack& pack, std::int64_t samplesSize, const Collectables& config,
                int maxCardPacksToUsePerSample);
Task SampleDaysTask(std::vector<PacksPerDay> packsPerDay, int packsPerSession, float days,
                    std::int64_t samplesSize, const Collectables& config);

int GetFreePlays(const HeldStickers& held, const Collectables& config);

}  // namespace Quorvel::CollectablesSampler
