#include "model/sampling/LevelValues.h"

#include "base/Files.h"
#include "base/Records.h"

namespace Quorvel::Sampling {

std::expected<LevelValues, std::string> LevelValues::Read(const std::filesystem::path& config) {
  const auto tuning = Files::ReadJson(config / "levelTuning.json");
  if (!tuning) return std::unexpected(tuning.error());
  const auto luck = Files::ReadJson(config / "gameConfiguration" / "drawLuck.json");
  if (!luck) return std::unexpected(luck.error());
  const auto economy = Files::ReadJson(config / "gameConfiguration" / "economy.json");
  if (!economy) return std::unexpected(economy.error());
  auto file = LevelTuningFile::Read(*tuning);
  if (!file) return std::unexpected("levelTuning.json: " + file.error());
  LevelValues values{.Tuning = std::move(*file)};
  Reading reading({.UnknownMembersAreProblems = true});
  FromJson((*luck)["art"]["tuning"], values.Luck, reading);
  if (!reading.Problems.empty()) return std::unexpected("drawLuck.json: " + reading.Problems.front());
  for (const Json& group : (*economy)["core"]["config"].Items()) {
    const Json& count = group["level"]["flameFeatureActionCount"];
    if (group["segmentation"].Text() == "all" && count.IsInt())
      values.ActionCountToFlameMove = FromJson<int>(count);
  }
  return values;
}

}  // namespace Quorvel::Sampling
