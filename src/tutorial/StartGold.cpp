#include "tutorial/StartGold.h"

#include "meta/rewards/HeldGoods.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/Grant.h"
#include "player/Lookups.h"
#include "player/UserConsumables.h"
#include "player/UserProgress.h"
#include "tutorial/FTUE_LevelOne.h"

namespace Quorvel::StartGold {
namespace {

Busy held;

}  // namespace

void Credit() {
  // It counts as played with the gold: both come once.
  const std::string firstLesson(FTUE_LevelOne::StaticClass().Name);
  UserProgress& progress = Lookups::Progress();
  const auto isNew = [&] {
    return progress.StoredLevelIndex() == 0 && !progress.PlayedFTUEs().contains(firstLesson);
  };
  if (!isNew()) return;
  const auto mark = [&] {
    auto played = progress.PlayedFTUEs();
    played.insert(firstLesson);
    progress.SetPlayedFTUEs(played);
  };
  const int amount = Lookups::Config().StartGold();
  Busy hold = HoldBack({{GoodTypes::Gold, amount}});
  if (GrantOnce(isNew, mark, Bundle{.goods = {{GoodTypes::Gold, amount}}}, "initial_resources",
                "InitialReward"))
    held = std::move(hold);
}

bool IsHeld() { return held.Holds(); }
void Release() { held.End(); }

}  // namespace Quorvel::StartGold
