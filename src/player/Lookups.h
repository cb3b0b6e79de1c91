#pragma once

#include <memory>

namespace Quorvel {

class AnalyticsEvents;
class AWSCognitoLambda;
class GameConfigBehaviour;
class GameConfigurationWrapper;
class Player;
class SolitaireAddressableManager;
class UserConsumables;
class UserDataBehaviour;
class UserProgress;
class UserSettings;
struct ClubSettings;

// Where everybody, rules and screens, finds the player, the configuration, pictures and the servers. Whoever
// calls one includes its header.
namespace Lookups {

// False only while the program ends, and in tests that do without. What may still happen then asks first.
bool HasPlayer();

// These also answer for the player that a test of rules brings without a game.
::Quorvel::Player& Player();
UserProgress& Progress();
UserConsumables& Wallet();
UserSettings& Settings();
ClubSettings& Club();  // also of a player who is in none
// None before it is loaded. Whoever keeps a piece of it keeps the pointer: the next answer of the server
// makes a new one.
std::shared_ptr<GameConfigurationWrapper> Configuration();
AnalyticsEvents& Analytics();  // without a game nobody hears them

// These need the game.
UserDataBehaviour& UserData();  // saves the player's data and syncs it
GameConfigBehaviour& Config();
SolitaireAddressableManager& Assets();  // by address
AWSCognitoLambda& Servers();

}  // namespace Lookups
}  // namespace Quorvel
