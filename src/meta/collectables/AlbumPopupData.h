#pragma once

#include <memory>
#include <vector>

#include "commands/Commands.h"
#include "core/types/Bundle.h"
#include "presentation/popups/PopupBaseData.h"

// What the album's popups are opened with.
namespace Quorvel {

struct CollectablesSetting;

struct CollectablesPopupData : PopupBaseData {
  int setId = 0;                 // whose page is open; -1 for the first one
  bool rewardsOnlyMode = false;  // closes itself when all that is due was paid
};

// Packs whose stickers are in the album already.
struct CollectablesReceivedData : PopupBaseData {
  std::vector<DefinedCollectablesPack> packs;
  bool opensWithTap = false;  // the first one waits for the player
};

struct PopupCollectablesEventEndData : PopupBaseData {
  std::shared_ptr<const CollectablesSetting> cachedCollectables;  // as it was when it ended
  CommandFactory showRewards;                                     // above its last picture
};

}  // namespace Quorvel
