#pragma once

namespace Quorvel {

// What the number on the game's icon may count.
enum class BadgeCountType { GoldenGardenIsFull, UnclaimedFreePlays };

}  // namespace Quorvel
