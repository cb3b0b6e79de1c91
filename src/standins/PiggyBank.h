#pragma once

// Stands for the piggy bank, which fills with won levels: there is none.
namespace Quorvel::PiggyBank {

inline bool IsActive() { return false; }  // and not sold
inline bool IsFull() { return false; }
// What a level of that star booster puts into it. Winning also does so.
inline int CurrentReward(int /*booster*/) { return 0; }
inline int Win(int /*booster*/) { return 0; }

}  // namespace Quorvel::PiggyBank
