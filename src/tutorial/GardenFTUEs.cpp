#include "tutorial/GardenFTUEs.h"

#include "meta/garden/RefillReward.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/Lookups.h"
#include "player/UserConsumables.h"
#include "player/UserProgress.h"
#include "presentation/popups/PopupManager.h"
#include "tutorial/FTUEManager.h"
#include "tutorial/OnMap.h"
#include "ui/map/GoldenGardenContainer.h"

namespace Quorvel {

COMPONENT(FTUE_ExplainGarden, MenuFTUEBehaviour, FIELDS(garden1_, garden2_, garden3_))
COMPONENT(FTUE_FullGarden, MenuFTUEBehaviour, FIELDS(full_))

bool FTUE_ExplainGarden::IsRunnable() const {
  constexpr int firstLevel = 4;
  const GameConfigBehaviour& config = Lookups::Config();
  const int gold = Lookups::Wallet().CountOf(GoodTypes::Gold);
  return Lookups::Progress().CurrentLevelNumber() >=
             config.GetConfigValue(&ConfigurationDelta::minLevelGarden).value_or(firstLevel) &&
         gold < config.GetConfigValue(&ConfigurationDelta::maxGoldBalanceGarden).value_or(INT_MAX);
}

void FTUE_ExplainGarden::Prepare() {
  collectButton_ = nullptr;
  RefillReward::Current().UpdateRefillRewardTimestamps(1);
}

Routine FTUE_ExplainGarden::Run() {
  co_yield WaitForEventSystem();
  const Busy blocked = Manager().BlockGame();
  ShowOnMap<GoldenGardenContainer>();
  co_yield ShowPopupAndWaitForInterception(garden1_, {ButtonOf<GoldenGardenContainer>()});
  co_yield WaitOrAbort([this] { return collectButton_ != nullptr; }, "garden");
  co_yield ShowPopupAndWaitForInterception(garden2_, {collectButton_.Get()});
  co_yield WaitOrAbort([] { return !PopupManager::Instance().GetCurrentPopup(); }, "end of the harvest", 30);
  co_yield Commands::WaitForSeconds(1.0 / 3);  // it still fades
  co_yield Manager().ShowPopupAndWaitForAnyTouch(garden3_, {LightOf<GoldenGardenContainer>()});
}

bool FTUE_FullGarden::IsRunnable() const {
  const auto* garden = MapsPage::Find<GoldenGardenContainer>();
  return garden && garden->ShouldBeActive() && RefillReward::Current().IsRefillRewardFull() &&
         Lookups::Progress().LevelIndex() > garden->UnlocksAtLevelIndex();
}

Routine FTUE_FullGarden::Run() {
  co_yield WaitForEventSystem();
  const Busy blocked = Manager().BlockGame();
  co_yield ShowPopupAndWaitForInterception(full_, {ButtonOf<GoldenGardenContainer>()});
}

}  // namespace Quorvel
