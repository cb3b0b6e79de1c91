#include "model/sampling/CollectablesSampler.h"

#include "base/Random.h"

namespace Quorvel::CollectablesSampler {
namespace {

std::size_t CountHeld(const std::vector<int>& set) {
  return static_cast<std::size_t>(std::ranges::count_if(set, [](int amount) { return amount > 0; }));
}
std::size_t CountComplete(const HeldStickers& held) {
  return static_cast<std::size_t>(
      std::ranges::count_if(held, [](const auto& set) { return CountHeld(set) == set.size(); }));
}

}  // namespace

PackCollectablesSamplerResult Sample(const CollectablesModel::CardPack& pack, std::int64_t samplesSize,
                                     const Collectables& config, int maxCardPacksToUsePerSample) {
  Random random;
  const std::size_t sets = config.sets.size();
  PackCollectablesSamplerResult result(sets);
  for (std::int64_t sample = 0; sample < samplesSize; ++sample) {
    HeldStickers held = NoStickers(config);
    std::vector<bool> isNoted(sets + 1);
    std::size_t complete = 0;
    for (int packs = 1; complete != sets && packs <= maxCardPacksToUsePerSample; ++packs) {
      GetCardsFromPack(pack, config, held, random);
      complete = CountComplete(held);
      if (complete == 0 || isNoted[complete]) continue;
      isNoted[complete] = true;
      result.SetsFilledByPacksCount[complete - 1].AddResult(packs);
    }
    result.FreeplaysGranted.AddResult(GetFreePlays(held, config));
  }
  return result;
}

PackCollectablesSamplerResult SampleDays(const std::vector<PacksPerDay>& packsPerDay, int packsPerSession,
                                         float days, std::int64_t samplesSize, const Collectables& config) {
  Random random;
  const std::size_t sets = config.sets.size();
  PackCollectablesSamplerResult result(sets);
  for (int i = 0; std::cmp_less(i, sets); ++i) result.SetsDone[i] = result.SetsCountDone[i + 1] = 0;
  int packsInSession = 0;
  for (std::int64_t sample = 0; sample < samplesSize; ++sample) {
    HeldStickers held = NoStickers(config);
    for (const auto& [pack, perDay] : packsPerDay) {
      const int count = static_cast<int>(perDay * days);
      for (int i = 0; i < count; ++i) {
        GetCardsFromPack(pack, config, held, random);
        if (++packsInSession < packsPerSession) continue;
        random = Random();
        packsInSession = 0;
      }
    }
    for (std::size_t i = 0; i < sets; ++i) {
      const std::size_t found = CountHeld(held[i]), size = held[i].size();
      if (found == size) ++result.SetsDone[static_cast<int>(i)];
      result.SetsFilledByPacksCount[i].AddResult(static_cast<double>(found) * 100 /
                                                 static_cast<double>(size));
    }
    for (std::size_t k = CountComplete(held); k > 0; --k) ++result.SetsCountDone[static_cast<int>(k)];
    result.FreeplaysGranted.AddResult(GetFreePlays(held, config));
  }
  const auto toPercent = [&](std::map<int, float>& counts) {
    for (auto& [key, count] : counts) count = count * 100 / static_cast<float>(samplesSize);
  };
  toPercent(result.SetsDone);
  toPercent(result.SetsCountDone);
  return result;
}

Task SampleTask(const CollectablesModel::CardPack& pack, std::int64_t samplesSize, const Collectables& config,
                int maxCardPacksToUsePerSample) {
  return std::async(std::launch::async,
                    [=, &config] { return Sample(pack, samplesSize, config, maxCardPacksToUsePerSample); });
}
Task SampleDaysTask(std::vector<PacksPerDay> packsPerDay, int packsPerSession, float days,
                    std::int64_t samplesSize, const Collectables& config) {
  return std::async(std::launch::async, [=, &config] {
    return SampleDays(packsPerDay, packsPerSession, days, samplesSize, config);
  });
}

int GetFreePlays(const HeldStickers& held, const Collectables& config) {
  if (config.recycleTargetStars <= 0) return 0;
  int stars = 0;
  for (std::size_t i = 0; i < held.size(); ++i) {
    for (std::size_t j = 0; j < held[i].size(); ++j) {
      const int worth = static_cast<int>(config.sets[i].cards[j].rarity) + 1;
      stars += std::max(held[i][j] - 1, 0) * worth;
    }
  }
  return stars / config.recycleTargetStars;
}

}  // namespace Quorvel::CollectablesSampler
