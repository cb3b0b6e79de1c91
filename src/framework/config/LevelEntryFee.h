#pragma once

namespace Quorvel {

class GameConfigurationWrapper;

// What a player pays for his next level, without discounts: the exact costs cut to whole gold, then in steps
// of 5.
int LevelEntryFee(const GameConfigurationWrapper& configuration);

}  // namespace Quorvel
