#pragma once

#include <optional>
#include <set>
#include <vector>

#include "core/types/Bundle.h"
#include "core/types/MissionType.h"

namespace Quorvel {

class Random;
struct MissionsSetting;

// A mission as its card shows it.
struct MissionCard {
  MissionType Type{};
  int Target = 0;  // 0 when none could be dealt
  bool IsGolden = false;
  bool IsNew = false;    // dealt in this turn
  int From = 0, To = 0;  // the progress that the player sees now
  // Only with the one that was completed by being seen now.
  bool IsCompletedNow = false;
  int CompletedToday = 0;
  std::optional<Bundle> Reward;  // the packs that this one brought, opened already

  bool IsCompleted() const { return Target > 0 && To >= Target; }
};

// What the player sees when he looks at his missions.
struct MissionsTurn {
  std::vector<MissionCard> Cards;  // none when today's are over
  std::vector<MissionCard> Next;   // the new ones, once all of these are completed
  int CompletedBefore = 0;
  std::optional<Bundle> Owed;  // the packs for those, when fewer bring them since the player looked last
};

// The rules of the daily missions. What is completed counts when the player sees it; all of it is stored and
// paid in the call.
namespace MissionBoard {

MissionsTurn Look(Random& random);

// Puts new missions into the slots that never had one, and names them. What hangs there stays as it was seen.
std::set<int> DealMissing(Random& random);

// Whether the slot has a mission to work on: not once a new day or the album's end has come to take it.
bool HasMission(int slot);

// How much gold another mission costs, and takes it for one. None when the player hasn't got enough, or
// there is none to change.
int ChangePrice();
bool CanChange();
std::optional<MissionCard> Change(int slot, Random& random);

// Puts a new mission into a slot. `recent` holds types that must not come, and gets this one.
void Deal(int slot, std::set<int>& recent, bool isChangedManually, Random& random);

// Reports the day that ends, and begins anew. Returns what it paid for missions that the player hasn't seen
// completed: show it.
Bundle NextDayHasCome();

}  // namespace MissionBoard
}  // namespace Quorvel
