#pragma once

#include <filesystem>
#include <future>

#include "model/sampling/SampleResult.h"
#include "model/Tuning.h"

namespace Quorvel {
struct GameDefinition;
}

// Measures how hard and how costly levels are: an automatic player plays them many times on worker threads.
namespace Quorvel::Sampling::GameSampler {

// A run takes these as they stand when it is started, so they may be set for the next level while it works.
inline bool IsVerbosing = false;  // logs each run's result
inline Cost CurrentCost;
inline LevelTuning CurrentLevelTuning;

using Task = std::future<std::shared_ptr<SampleResult>>;

// On a worker thread. The level must not change meanwhile.
Task SampleLevel(std::shared_ptr<const GameDefinition> gameDefinition, SampleParameter sampleParameter);
// A level document. Runs on the same file wait for each other. With `canWin` it only finds out whether the
// level can be won at all.
Task SampleLevel(std::filesystem::path path, SampleParameter sampleParameter, bool canWin);

// Both return when all samples have ended.
std::shared_ptr<SampleResult> SampleGame(const SampleParameter& sampleParameter,
                                         const LevelParameter& levelParameter,
                                         const GameDefinition& gameDefinition);
std::shared_ptr<SampleResult> SampleLevelForCompletion(const SampleParameter& sampleParameter,
                                                       const LevelParameter& levelParameter,
                                                       const GameDefinition& gameDefinition);

}  // namespace Quorvel::Sampling::GameSampler
