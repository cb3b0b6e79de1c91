#pragma once

#include "core/types/Placements.h"

// What others ask of the piggy bank.
namespace Quorvel {

class PiggyBankSetting;

namespace Piggy {

PiggyBankSetting& Saved();
bool IsActive();  // it runs and was not opened yet
bool IsFull();
bool CanBeOpened();  // its gold suffices for a purchase
// For a quest that needs one: begins the next, when the player has none.
void ActivatePiggyBankEvent();
// What a level puts into it, whatever was bet. Winning also does so.
int CurrentReward(int boost);
int Win(int boost);

// Notes that this one was paid for, and ends it: in the same call that credits its gold.
void Sell(Placements placement, int numericId);

}  // namespace Piggy

}  // namespace Quorvel
