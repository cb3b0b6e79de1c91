#pragma once

#include <memory>

namespace Quorvel {

class AnalyticsDataDispatcher;
class AWSCognitoLambda;
class GameConfigBehaviour;
class GameConfigurationWrapper;
class SolitaireAddressableManager;
class UserConsumables;
class UserDataBehaviour;
class UserProgress;
struct ClubSettings;

// Where everybody finds the player, the configuration, pictures and the servers. Whoever calls one includes
// its header. Objects that are being destroyed ask DataFramework::IsNotNull() first. Rules that tests run
// without a game, as those in this folder, ask Service<FeatureGates> instead.
namespace Lookups {

UserDataBehaviour& UserData();
UserProgress& Progress();
UserConsumables& Wallet();
ClubSettings& Club();  // also of a player who is in none
GameConfigBehaviour& Config();
// Whoever keeps a piece of it keeps the pointer: the next answer of the server makes a new one.
std::shared_ptr<GameConfigurationWrapper> Configuration();

SolitaireAddressableManager& Assets();  // by address
AWSCognitoLambda& Servers();
AnalyticsDataDispatcher& Analytics();

}  // namespace Lookups
}  // namespace Quorvel
