#pragma once

namespace Quorvel {

class GameConfigBehaviour;
class GameConfigurationWrapper;
class MicroEventsManager;
class UserConsumables;
class UserDataBehaviour;
class UserProgress;

// Where the level finds the player and the prices. Whoever calls one includes its header. Objects that are
// being destroyed ask DataFramework::IsNotNull() first.
namespace Level {

UserDataBehaviour& UserData();
UserProgress& Progress();
UserConsumables& Wallet();
GameConfigBehaviour& Config();
GameConfigurationWrapper& Configuration();
MicroEventsManager& MicroEvents();

}  // namespace Level
}  // namespace Quorvel
