#pragma once

#include <memory>

#include "player/Lookups.h"

namespace Quorvel {

class GameConfigurationWrapper;
class MicroEventsManager;

// Where the level finds the player and the prices. Whoever calls one includes its header. Objects that are
// being destroyed ask DataFramework::IsNotNull() first.
namespace Level {

using Lookups::Config;
using Lookups::Progress;
using Lookups::UserData;
using Lookups::Wallet;

// Whoever keeps a piece of it keeps the pointer: the next answer of the server makes a new one.
std::shared_ptr<GameConfigurationWrapper> Configuration();
MicroEventsManager& MicroEvents();

}  // namespace Level
}  // namespace Quorvel
