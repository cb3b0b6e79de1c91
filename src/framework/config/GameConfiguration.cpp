#include "framework/config/GameConfiguration.h"

#include "core/Encryption.h"
#include "core/Logger.h"

namespace Quorvel {

RECORD_OF(GameConfigurationWrapper, GameConfigData, InCrownRunTransition)

void GameConfiguration::LoadBaseConfig() {
  const auto content = Encryption::GetJsonData(ConfigurationFileName);
  if (content) {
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
std::string GameConfiguration::FindGap(const Json& content) const {
  if (!content.IsObject()) return "";  // reading it finds a better word
  if (content["progressMap"]["paths"].Size() == 0) return "progressMap.paths: no worlds";
  return content["core"]["economy"].Size() == 0 ? "core.economy: no prices" : "";
}

void GameConfiguration::Clear() { LogLoadError("configuration must be not null."); }

void GameConfiguration::OnLoaded() {
  Configuration()->SetPlayer(player_);
  Configuration()->PrepareData();
}

}  // namespace Quorvel
