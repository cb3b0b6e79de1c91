#pragma once

namespace Quorvel {

class GameConfigBehaviour;
class UserConsumables;
class UserDataBehaviour;
class UserProgress;

// Where screens find the player and the configuration. Whoever calls one includes its header. Objects that
// are being destroyed ask DataFramework::IsNotNull() first.
namespace Lookups {

UserDataBehaviour& UserData();
UserProgress& Progress();
UserConsumables& Wallet();
GameConfigBehaviour& Config();

}  // namespace Lookups
}  // namespace Quorvel
