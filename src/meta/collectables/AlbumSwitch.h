#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "base/CommandDelegate.h"
#include "base/OrderedMap.h"
#include "core/types/GoodTypes.h"

namespace Quorvel {

struct CollectablesSetting;

// What an album that is over has brought. All of it is in the wallet.
struct EndedAlbum {
  std::shared_ptr<CollectablesSetting> Album;  // a copy from before the player's own was emptied
  OrderedMap<GoodTypes, int> EndRewards;       // for its stickers
  OrderedMap<GoodTypes, int> MissedGoods;      // for complete sets whose rewards nobody took
  int CompletedSets = 0;
};

// Keeps the player's album in line with the configured one, from its first day to its last.
namespace AlbumSwitch {

// After each answer with a configuration: rewards, end and layout of the running album may have changed.
void CheckCollectables();

// Asks the servers for the next album when the configured one is over. The command waits for them, but not
// for long.
CommandDelegate LearnOfNext();

// Pays an album whose time is over, empties it, and begins the next one, all in the call. The command only
// shows what happened; run it.
CommandDelegate ShowCollectablesEndAndTrySwitchToNewEventConfig();

// Announces a new album with its first pack, if that is due when its turn comes and its pictures are there.
CommandDelegate CallCollectablesStart();

// Whether an album is over and the map hasn't told it yet: no sticker pack can be given until then.
bool IsEndDue();

// The steps of the switch. None when no album is over, or the player found no sticker in it.
std::optional<EndedAlbum> End();
void AdoptConfigured();
void Begin();

}  // namespace AlbumSwitch
}  // namespace Quorvel
