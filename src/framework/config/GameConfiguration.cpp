#include "framework/config/GameConfiguration.h"

#include "core/Encryption.h"
#include "core/Logger.h"

namespace Quorvel {

RECORD_OF(GameConfigurationWrapper, GameConfigData, InCrownRunTransition)

void GameConfiguration::LoadBaseConfig() {
  auto content = Encryption::GetJsonData(ConfigurationFileName);
  if (content) {
    content->Set("isBuiltIn", true);  // stored with it
    UpdateContent(*content);
  } else {
    LogLoadError(content.error());
    SaveToPrefs();
  }
}

void GameConfiguration::LoadFromPrefs() {
  BaseConfiguration::LoadFromPrefs();
  if (!Configuration() || Configuration()->clientVersion != player_.AppVersionText()) LoadBaseConfig();
}

void GameConfiguration::SaveToPrefs() {
  if (Configuration()) Configuration()->clientVersion = player_.AppVersionText();
  BaseConfiguration::SaveToPrefs();
}

// Without worlds the player would stand at the end of the game, and without prices he would play for nothing.
// The map builds a step for each level of a world.
std::string GameConfiguration::FindFault(const Json& content) const {
  constexpr int mostLevels = 10'000;
  if (!content.IsObject()) return "";  // reading it finds a better word, and for values of other types
  const Json& paths = content["progressMap"]["paths"];
  if (paths.Size() == 0) return "progressMap.paths: no worlds";
  if (content["core"]["economy"].Size() == 0) return "core.economy: no prices";
  for (std::size_t i = 0; i < paths.Items().size(); ++i) {
    for (const char* name : {"startLevelIndex", "levelCount"}) {
      const Json& number = paths.Items()[i][name];
      if (number.IsInt() && (number.Int() < 0 || number.Int() > mostLevels))
        return fmt::format("progressMap.paths[{}].{}: {} levels", i, name, number.Int());
    }
  }
  return "";
}

void GameConfiguration::Clear() { LogLoadError("configuration must be not null."); }

void GameConfiguration::OnLoaded() {
  Configuration()->SetPlayer(player_);
  Configuration()->PrepareData();
}

}  // namespace Quorvel
