#pragma once

#include "meta/clubs/page/ClubPage.h"
#include "meta/clubs/popups/PopupClubs.h"
#include "player/Lookups.h"
#include "presentation/popups/PopupManager.h"
#include "tests/kit/MenuScene.h"
#include "tests/kit/StoppedClock.h"

namespace Quorvel {

// A player of level 41 with the local servers, on an evening.
struct ClubScene : StoppedClock, MenuScene {
  ClubScene() : StoppedClock(2900 * 7 * Day + 4 * Day + 20 * Hour) {
    Events = Lookups::Configuration()->events;
    Open(40, 50'000);
    Wait(1);
    Lookups::Configuration()->core.globalConfig.emplace().clubMinLevelIndex = 20;
  }
  template <class T>
  static T* Current() {
    return dynamic_cast<T*>(PopupManager::Instance().GetCurrentPopup());
  }
  static ClubSettings& Club() { return Lookups::Club(); }
  static ClubPage& Page() { return PopupManager::Instance().GetPopup<PopupClubs>()->Page(); }

  Json Events;  // that the game comes with
};

}  // namespace Quorvel
