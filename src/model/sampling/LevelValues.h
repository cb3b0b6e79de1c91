#pragma once

#include <filesystem>

#include "model/dealing/ArtSystem.h"
#include "model/LevelTuningFile.h"

namespace Quorvel::Sampling {

// All that assets/config says of how levels play.
struct LevelValues {
  LevelTuningFile Tuning;                     // levelTuning.json
  ArtTuning Luck;                             // gameConfiguration/drawLuck.json
  std::optional<int> ActionCountToFlameMove;  // gameConfiguration/economy.json, for the group "all"

  // The error names the place.
  static std::expected<LevelValues, std::string> Read(const std::filesystem::path& config);
};

}  // namespace Quorvel::Sampling
