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

void GameConfiguration::Clear() { LogLoadError("configuration must be not null."); }

void GameConfiguration::OnLoaded() {
  Configuration()->SetPlayer(player_);
  Configuration()->PrepareData();
}

}  // namespace Quorvel
