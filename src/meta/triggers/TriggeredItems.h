#pragma once

#include <set>

#include "commands/Commands.h"
#include "level/GameState.h"
#include "meta/triggers/TriggerItemSetting.h"
#include "model/results/LevelEndgame.h"

namespace Quorvel {

// Quests and offers stand in the same lists; each manager picks its own.
using TriggerItem = std::pair<std::shared_ptr<const TriggerConfigurable>, TriggerItemSetting*>;
using TriggerItems = std::vector<TriggerItem>;
using TriggerTest = std::function<bool(const TriggerConditionData&)>;

// A moment at which items may show themselves.
struct ShowMoment {
  Placements Placement = Placements::None;
  std::optional<LevelEndgame::EndgameState> Outcome;  // of the level that has just ended
  bool CloseOnPurchase = false;
  std::optional<Level::GameState> GameState;  // of the level that the player is in
};

// The manager of one kind of triggered items, as TriggerManager sees it.
class ITriggeredItems {
 public:
  virtual ~ITriggeredItems() = default;

  // Ends what has to end, and makes available what one of its triggers brings now. Without a test only the
  // first. The given items have been made available just before and count against the limit.
  virtual TriggerItems UpdateAvailableItems(const TriggerTest& predicate,
                                            const TriggerItems& mustBeAlreadyActivated) = 0;
  // Appends the commands that show or start the items whose moment it is. Those that were just made available
  // need no fitting placement.
  virtual void TryActivate(const TriggerItems& activatedItems, const ShowMoment& moment,
                           const TriggerItems& itemsToSkip, CommandList& itemsCommands) = 0;
  virtual void GetDynamicAddressesToStay(std::set<std::string>& addresses) = 0;
  virtual void CacheActive() = 0;  // asks for the pictures of what runs

 protected:
  // The rules of an item's reminder record.
  static bool AllowsReminder(const TriggerConfigurable& item, const TriggerItemSetting& setting,
                             const ShowMoment& moment);
  static bool AllowsPlacement(const TriggerConfigurable& item, const ShowMoment& moment);
  // Some show themselves over the shop, or over whatever is open when it closes.
  static bool IsForcedAt(const TriggerConfigurable& item, Placements placement);
  static bool IsPayer();
};

}  // namespace Quorvel
