#pragma once

// Stands for the crown run, which begins behind the last released level: nobody plays it.
namespace Quorvel::CrownRun {

inline int CurrentLevelIndex() { return 0; }  // of the level that it gives the player now

}  // namespace Quorvel::CrownRun
