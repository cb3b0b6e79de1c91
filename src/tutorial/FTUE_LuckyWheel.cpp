#include "tutorial/FTUE_LuckyWheel.h"

#include "engine/input/InputSystem.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"
#include "tutorial/FTUEManager.h"
#include "tutorial/PlayedFTUEs.h"
#include "ui/map/MapsPage.h"

namespace Quorvel {

COMPONENT(FTUE_LuckyWheel, MenuFTUEBehaviour, FIELDS(spin_))

bool FTUE_LuckyWheel::Teach(UiButton& spinButton) {
  if (!MapsPage::Instance() || WasFTUEHad<FTUE_LuckyWheel>(Lookups::Progress()) || Manager().IsWithinFTUE())
    return false;
  auto* lesson = dynamic_cast<FTUE_LuckyWheel*>(MapsPage::FindFTUE<FTUE_LuckyWheel>());
  if (!lesson) return false;
  lesson->spinButton_ = spinButton;
  Manager().StartFTUE(*lesson);
  return true;
}

Routine FTUE_LuckyWheel::Run() {
  // The map shows the wheel in the middle of what follows a level, and goes on after it.
  co_yield Commands::WaitWhile([&input = GetEngine().System<InputSystem>()] { return !input.Enabled(); });
  const Busy blocked = Manager().BlockGame();
  co_yield ShowPopupAndWaitForInterception(spin_, {spinButton_.Get()});
}

}  // namespace Quorvel
