#include "player/Lookups.h"

#include "analytics/AnalyticsDataDispatcher.h"
#include "backend/AWSCognitoLambda.h"
#include "framework/DataFramework.h"
#include "meta/clubs/ClubSettings.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/UserDataBehaviour.h"
#include "player/UserSettings.h"
#include "presentation/assets/SolitaireAddressableManager.h"

namespace Quorvel::Lookups {

UserDataBehaviour& UserData() { return DataFramework::Instance()->UserData(); }
UserProgress& Progress() { return UserData().Progress(); }
UserConsumables& Wallet() { return UserData().Consumables(); }
ClubSettings& Club() { return *UserData().Settings().Club; }
GameConfigBehaviour& Config() { return DataFramework::Instance()->GameConfig(); }
std::shared_ptr<GameConfigurationWrapper> Configuration() { return Config().GameConfiguration(); }

SolitaireAddressableManager& Assets() { return DataFramework::Instance()->Addressable(); }
AWSCognitoLambda& Servers() { return DataFramework::Instance()->AwsLambda(); }
AnalyticsDataDispatcher& Analytics() { return DataFramework::Instance()->AnalyticsDataDispatcher(); }

}  // namespace Quorvel::Lookups
