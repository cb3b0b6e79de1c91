#pragma once

#include "core/extension/DateTimeExtension.h"
#include "framework/config/GameConfiguration.h"
#include "framework/MainThreadDispatcher.h"
#include "meta/events/EventManager.h"
#include "player/device/ScreenObserver.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"
#include "presentation/popups/PopupManager.h"
#include "tests/kit/Complaints.h"
#include "tests/kit/GameServices.h"
#include "tests/kit/StoppedClock.h"

namespace Quorvel {

// The game's services with a clock of their own and events that the test writes.
struct EventDays : testing::Test, StoppedClock {
  EventDays() : StoppedClock(At("2024-03-05 12:00:00")) {  // a Tuesday
    Game.Start();
    Game.Wait(1);  // the configuration comes
    Offer("[]");
  }

  static std::int64_t At(const char* date) {
    return Extension::ToUnixMS(Extension::FromAnalyticsDateString(date));
  }
  // By the player's own clock, wherever he lives.
  static std::int64_t AtHome(const char* date) {
    return Extension::ToUnixMS(
        ToUtc(LocalDateTime(Extension::FromAnalyticsDateString(date).time_since_epoch())));
  }
  // As the next answer of the server.
  void Offer(const char* events) {
    Lookups::Configuration()->events = *Json::Parse(events);
    Lookups::Configuration()->PrepareData();
    Events().ParseEvents();
  }
  void Run(CommandDelegate routine, double seconds = 0.2) {
    DataFramework::Instance()->MainThreadDispatcher().StartRoutine(Once(std::move(routine)));
    Game.Wait(seconds);
  }
  // The player looks at what begins and closes it.
  void Pass() {
    Run(Events().TryActivateEvents(Placements::Foreground), 0.5);
    while (PopupBase* popup = PopupManager::Instance().GetCurrentPopup()) {
      popup->OnCloseButtonClicked();
      Game.Wait(1);
    }
  }
  EventManager& Events() { return DataFramework::Instance()->EventManager(); }

  Complaints Log;
  GameServices Game;

 private:
  static Routine Once(CommandDelegate command) { co_yield command; }
};

}  // namespace Quorvel
