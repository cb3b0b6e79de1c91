#include "tutorial/FTUE_ExplainBoost.h"

#include "framework/config/GameConfiguration.h"
#include "player/Lookups.h"
#include "player/Player.h"
#include "player/UserProgress.h"
#include "tutorial/FTUEManager.h"
#include "ui/map/MapsPage.h"
#include "ui/map/PlayContainer.h"

namespace Quorvel {

COMPONENT(BoostFTUE, MenuFTUEBehaviour, FIELDS(boost_))
COMPONENT(FTUE_ExplainBoost, BoostFTUE)

bool BoostFTUE::IsRunnable() const {
  const int world = Lookups::Progress().LevellessPathIndex.Value();
  return Lookups::Player().UseLevellessProgress() && world >= 1 &&
         world >= Lookups::Configuration()->CurrentConfig().level.boost2MinWorld - 1;
}

Routine BoostFTUE::Run() {
  co_yield WaitForEventSystem();
  const Busy blocked = Manager().BlockGame();
  PlayContainer& play = *MapsPage::Find<PlayContainer>();
  play.ActivateBoostButton();
  co_yield Manager().ShowPopupAndWaitForAnyTouch(boost_,
                                                 {play.BoostButton().Object().Get<View::Highlightable>()});
}

}  // namespace Quorvel
