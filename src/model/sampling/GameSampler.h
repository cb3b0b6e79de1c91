#pragma once

#include <filesystem>
#include <future>
#include <memory>
#include <mutex>

#include "model/dealing/ArtSystem.h"
#include "model/definitions/GameDefinition.h"
#include "model/sampling/SampleResult.h"
#include "model/Tuning.h"

namespace Quorvel::Sampling {

// Measures how hard and how costly a level is by playing it many times on worker threads. Runs share
// nothing: each takes the settings as they are when it starts, and several may work at once.
struct GameSampler {
  Cost CurrentCost;
  LevelTuning CurrentLevelTuning;
  std::optional<ArtTuning> CurrentArtTuning;  // the usual values without
  std::optional<int> ActionCountToFlameMove;  // the same
  bool IsVerbosing = false;                   // each run logs its result
  std::optional<std::uint64_t> Seed;  // the same seed and settings give the same result on any machine

  using Task = std::future<SampleResult>;  // waits for its run when it is dropped

  Task SampleLevel(std::shared_ptr<const GameDefinition> definition, const SampleParameter& parameter) const;
  // The same for a level document. With `canWin` it only finds out whether the level can be won at all, and
  // the parameters don't count. Runs on the same file wait for one another.
  Task SampleLevel(std::filesystem::path path, const SampleParameter& parameter, bool canWin) const;

  // Both return when all samples are done.
  SampleResult SampleGame(const SampleParameter& parameter, const LevelParameter& level,
                          const GameDefinition& definition) const;
  SampleResult SampleLevelForCompletion(const SampleParameter& parameter, const LevelParameter& level,
                                        const GameDefinition& definition) const;

  static std::mutex& GetLock(const std::filesystem::path& path);
};

}  // namespace Quorvel::Sampling
