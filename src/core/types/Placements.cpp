/*
 * Lists the places where something may pop up for ENUM, and for RECORD the fields that configure
 * such a popup.
 */
#include "core/types/Placements.h"

#include "base/Types.h"

namespace Quorvel {

// The records go from the inside out: Cooldown and Reminder, then the Popup that has a field for
// each, then PlacementData around it.
ENUM(Placements, None, MenuButton, MenuOnetime, Foreground, OpenShop, CloseShopNoBuy, CloseShopBuy, DebugMenu,
     AfterLevel, OnNewWorld, BoardGame, BattlePass)
RECORD(ShopTriggerData, open, closeShopNoBuy, closeShopBuy)
RECORD(PlacementData::Popup::Cooldown, seconds)
RECORD(PlacementData::Popup::Reminder, foreground, onMenuOnce, oncePerSession, afterLevel, levelWon,
       onNewWorld, shop)
RECORD(PlacementData::Popup, asset, cooldown, reminder)
RECORD(PlacementData, popup)

}  // namespace Quorvel
