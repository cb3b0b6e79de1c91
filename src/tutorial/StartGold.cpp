#include "tutorial/StartGold.h"

#include "meta/rewards/HeldGoods.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/Grant.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"
#include "tutorial/FTUE_LevelOne.h"
#include "tutorial/PlayedFTUEs.h"

namespace Quorvel::StartGold {
namespace {

Busy held;

}  // namespace

void Credit() {
  UserProgress& progress = Lookups::Progress();
  const auto isNew = [&] { return progress.StoredLevelIndex() == 0 && !WasFTUEHad<FTUE_LevelOne>(progress); };
  if (!isNew()) return;
  // The first lesson counts as played with the gold: both come once.
  const auto mark = [&] { HaveFTUE(progress, FTUE_LevelOne::StaticClass()); };
  const int amount = Lookups::Config().StartGold();
  Busy hold = HoldBack({{GoodTypes::Gold, amount}});
  if (GrantOnce(isNew, mark, Bundle{.goods = {{GoodTypes::Gold, amount}}}, "initial_resources",
                "InitialReward"))
    held = std::move(hold);
}

bool IsHeld() { return held.Holds(); }
void Release() { held.End(); }

}  // namespace Quorvel::StartGold
