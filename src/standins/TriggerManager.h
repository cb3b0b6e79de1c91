#pragma once

#include <functional>

#include "commands/Commands.h"
#include "core/types/PopupShopReason.h"
#include "engine/scene/Component.h"
#include "model/results/LevelEndgame.h"
#include "standins/MicroEvents.h"

namespace Quorvel {

namespace Level {
struct GameState;
}

// Stands for what opens offers and the shop by itself: it knows neither, and says so.
class TriggerManager : public Component {
  COMPONENT_BODY(TriggerManager)
 public:
  ::Quorvel::MicroEventsManager& MicroEventsManager() { return microEvents_; }
  // The action comes when the player is back.
  void ShowShopPopup(PopupShopReason reason, std::function<void()> afterAction, ShopOptions options,
                     const Level::GameState* gameState = nullptr);
  // Offers after a level, and those that wait for a quiet moment.
  void ShowAfterBackFromGame(LevelEndgame::EndgameState, const std::function<void()>& afterAction) {
    afterAction();
  }
  CommandDelegate QueueForegroundTrigger(bool /*noReminder*/) { return Commands::None(); }
  void ShowAfterAd(const std::function<void()>& afterAction) { afterAction(); }

 private:
  ::Quorvel::MicroEventsManager microEvents_;
};

}  // namespace Quorvel
