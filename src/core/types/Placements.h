#pragma once

#include <optional>
#include <string>

namespace Quorvel {

// The moments at which the game may show a configured item: an event, an offer, a popup of its own accord.
enum class Placements {
  None,
  MenuButton,  // the player asked for it
  MenuOnetime,
  Foreground,
  OpenShop,
  CloseShopNoBuy,
  CloseShopBuy,
  DebugMenu,
  AfterLevel,
  OnNewWorld,
  BoardGame,
  BattlePass
};

struct ShopTriggerData {
  std::optional<bool> open, closeShopNoBuy, closeShopBuy;
};

// Where a configured item shows, and how it reminds the player of itself.
struct PlacementData {
  struct Popup {
    struct Cooldown {
      std::optional<int> seconds;
    };
    // For `autoPopups`: foreground is on the map behind the title and on return to the program, onMenuOnce on
    // the map after a level, onNewWorld in a new world, and shop where that closes; the others show none.
    // What they mean for quests and offers stands in ITriggeredItems::AllowsReminder and
    // ConfigurableItem::IsValidPlacement.
    struct Reminder {
      std::optional<bool> foreground, onMenuOnce, oncePerSession, afterLevel, levelWon, onNewWorld;
      std::optional<ShopTriggerData> shop;
    };
    std::string asset;
    std::optional<Cooldown> cooldown;
    std::optional<Reminder> reminder;
  };
  std::optional<Popup> popup;
};

}  // namespace Quorvel
