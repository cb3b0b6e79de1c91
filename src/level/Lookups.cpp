#include "level/Lookups.h"

#include "framework/config/GameConfigBehaviour.h"
#include "framework/config/GameConfiguration.h"
#include "framework/DataFramework.h"
#include "player/UserDataBehaviour.h"
#include "standins/TriggerManager.h"

namespace Quorvel::Level {

std::shared_ptr<GameConfigurationWrapper> Configuration() { return Config().GameConfiguration(); }
MicroEventsManager& MicroEvents() { return DataFramework::Instance()->TriggerManager().MicroEventsManager(); }

}  // namespace Quorvel::Level
