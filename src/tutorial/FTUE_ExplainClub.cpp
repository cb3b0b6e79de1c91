#include "tutorial/FTUE_ExplainClub.h"

#include "framework/DataFramework.h"
#include "meta/clubs/ClubSettings.h"
#include "meta/clubs/popups/PopupClubs.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/device/NetworkReachabilityChecker.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"
#include "player/UserSettings.h"
#include "presentation/popups/PopupManager.h"
#include "tutorial/FTUEManager.h"
#include "tutorial/OnMap.h"
#include "ui/map/ClubsMenuButton.h"

namespace Quorvel {

COMPONENT(FTUE_ExplainClub, MenuFTUEBehaviour, FIELDS(club1_, club2_))

bool FTUE_ExplainClub::IsRunnable() const {
  constexpr int levelsLong = 10;
  const int first = Lookups::Config().ClubMinLevelIndex();
  return !Lookups::Club().IsInClub() && Lookups::Progress().LevelIndex() >= first &&
         Lookups::Progress().CurrentLevelNumber() <= first + levelsLong && ButtonOf<ClubsMenuButton>() &&
         DataFramework::Instance()->NetworkReachabilityChecker().IsNetworkReachableAndConfigurationReceived();
}

Routine FTUE_ExplainClub::Run() {
  co_yield WaitForEventSystem();
  const Busy blocked = Manager().BlockGame();
  co_yield ShowPopupAndWaitForInterception(club1_, {ButtonOf<ClubsMenuButton>()});
  const auto door = [] { return PopupManager::Instance().GetPopup<PopupJoinClub>(); };
  co_yield WaitOrAbort([door] { return door() != nullptr; }, "way into the clubs");
  co_yield Commands::WaitForSeconds(0.5);
  if (!door()) co_yield Manager().Stop("the player went back");
  co_yield Manager().WaitForInterceptionAny({&door()->GoToClubsButton()},
                                            {.WithMask = false, .PointsUp = true}, {});
  co_yield WaitOrAbort([this] { return hasClubs_; }, "list of clubs");
  co_yield Commands::WaitForSeconds(0.5);
  co_yield Manager().ShowPopupAndWaitForAnyTouch(club2_, {});
}

}  // namespace Quorvel
