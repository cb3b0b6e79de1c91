#pragma once

#include "core/types/PopupShopReason.h"
#include "engine/scene/Component.h"
#include "meta/triggers/TriggeredItems.h"
#include "presentation/assets/BaseAddressable.h"
#include "presentation/flow/Busy.h"

namespace Quorvel {

class MicroEventsManager;
class OffersManager;

// Turns moments of the game into quests and offers: who comes back to the map, opens the shop or lacks gold
// may get one, and sees those that remind him of themselves. Their popups come one after another; while they
// do, no other moment counts.
class TriggerManager : public Component, public IAddressesRegister {
  COMPONENT_BODY(TriggerManager)
 public:
  // Ready from the first call; it has no quests before the player and the configuration are loaded.
  template <class T = ::Quorvel::MicroEventsManager>
  T& MicroEventsManager() {
    Prepare();
    return *microEvents_;
  }

  template <class T = ::Quorvel::OffersManager>
  T& Offers() {
    Prepare();
    return *offers_;
  }

  // What has become available now, offers first. See ITriggeredItems.
  TriggerItems UpdateAvailableItems(const TriggerTest& predicate, const TriggerItems& mustBeAlreadyActivated);
  // Whether anything shows. The action follows when the last popup has ended, in whichever way.
  bool TryShowItemPopup(const TriggerItems& activatedItems, const ShowMoment& moment,
                        std::function<void()> afterLastItemAction = {}, const TriggerItems& itemsToSkip = {});

  // Offers come before the shop; who buys one doesn't see it. The action comes when the player is back.
  void ShowShopPopup(PopupShopReason reason, std::function<void()> afterAction, ShopOptions options,
                     const Level::GameState* gameState = nullptr);
  void ShowAfterBackFromGame(LevelEndgame::EndgameState levelEndgameState, std::function<void()> afterAction);
  // What an ad at the end of a level brings shows with the next return to the map.
  void ShowAfterAd(const std::function<void()>& afterAction);
  CommandDelegate QueueForegroundTrigger(bool noReminder);
  // What to do when the player comes back to the program; none when nothing is due.
  std::function<void()> GetCustomFocusAction(bool focusState, CommandQueue& queue);

  bool IsShowingPopups() const { return isShowingPopups_.IsHeld(); }
  // For whoever shows an item on his own.
  Busy ShowPopups() { return isShowingPopups_.Hold(); }
  // RunBeyondScreen, by the name that people search for.
  static void Execute(CommandDelegate command);

  std::set<std::string> GetDynamicAddressesToStay() override;

 protected:
  void OnEnabled() override;
  void OnDisabled() override;
  void OnStart() override;

 private:
  struct ShopVisit;
  void Prepare();
  Routine StartItems();
  Routine RunBatch(CommandList popups, std::function<void()> afterLastItemAction, Busy showing);
  Routine ShowShopWithTriggerAfter(ShopVisit visit);

  int maxOffers_ = 0, maxMicroEvents_ = 0;
  std::vector<std::unique_ptr<ITriggeredItems>> managers_;  // in the order in which their popups come
  ::Quorvel::MicroEventsManager* microEvents_ = nullptr;
  ::Quorvel::OffersManager* offers_ = nullptr;
  std::vector<Subscription> newPrices_;
  BusyFlag isShowingPopups_;
  TriggerItems activatedAdItems_;
  bool hasAdShownOnUnfocus_ = false;
};

}  // namespace Quorvel
