#include "player/Lookups.h"

#include "framework/config/GameConfigBehaviour.h"
#include "framework/DataFramework.h"
#include "player/UserDataBehaviour.h"

namespace Quorvel::Lookups {

UserDataBehaviour& UserData() { return DataFramework::Instance()->UserData(); }
UserProgress& Progress() { return UserData().Progress(); }
UserConsumables& Wallet() { return UserData().Consumables(); }
GameConfigBehaviour& Config() { return DataFramework::Instance()->GameConfig(); }
std::shared_ptr<GameConfigurationWrapper> Configuration() { return Config().GameConfiguration(); }

}  // namespace Quorvel::Lookups
