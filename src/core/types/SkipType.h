#pragma once

namespace Quorvel {

// The sequences that a player may speed up or skip. The names are used in the configuration.
enum class SkipType { LevelEnd, Stickers, Mission, Streak, LevelStartStreak };

}  // namespace Quorvel
