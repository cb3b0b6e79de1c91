#include "meta/triggers/BaseEventsManager.h"

#include "framework/DataFramework.h"
#include "player/device/ScreenObserver.h"
#include "presentation/flow/WaitFor.h"
#include "presentation/popups/PopupManager.h"
#include "ui/map/MapsPage.h"

namespace Quorvel {

CommandDelegate PrewarmAssets(AddressableManager& assets, const AddressableRef& addressable) {
  const Answer<bool> isDone;
  assets.PreWarmAssets(AddressableRefs{addressable}, [isDone](bool isLoaded) { isDone.Give(isLoaded); });
  return WaitFor(isDone, AddressableManager::DefaultTimeout);
}

CommandDelegate WhenPlayerIsFree(bool isForced, CommandDelegate popup) {
  const auto screen = [] { return DataFramework::Instance()->ScreenObserver().CurrentSceneName(); };
  const auto isStillThere = [screen, here = screen()] {
    const MapsPage* map = MapsPage::Instance();
    const bool hasPressedPlay = here == "Menu" && map && map->IsPlayerAway();
    return screen() == here && !hasPressedPlay;
  };
  const auto wait = [isForced] {
    return isForced ? Commands::None() : PopupManager::Instance().WaitTillSafe();
  };
  return Commands::Sequence(Commands::Defer(wait), Commands::Condition(isStillThere, std::move(popup)));
}

}  // namespace Quorvel
