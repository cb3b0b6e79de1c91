#pragma once

// Stands for the crown run, which begins behind the last released level: nobody plays it.
namespace Quorvel::CrownRun {

inline int CurrentLevelIndex() { return 0; }  // of the level that it gives the player now
// What the player's rank in the last ranking makes of a level's difficulty; 1 without a rank.
inline double DifficultyFactorOfRank() { return 1; }

}  // namespace Quorvel::CrownRun
