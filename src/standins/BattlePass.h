#pragma once

// Stands for the battle pass: none runs.
namespace Quorvel::BattlePassFacts {

inline bool IsLastLevelUnlocked() { return false; }
// What a won level is worth to the pass.
inline int CalculatePoints(int /*attempts*/, bool /*isHardLevel*/) { return 0; }

}  // namespace Quorvel::BattlePassFacts
