#include "ui/Lookups.h"

#include "base/Log.h"
#include "core/services/Localization.h"
#include "framework/config/GameConfigBehaviour.h"
#include "framework/DataFramework.h"
#include "framework/device/ScreenObserver.h"
#include "player/UserConsumables.h"
#include "player/UserDataBehaviour.h"
#include "player/UserProgress.h"

namespace Quorvel::Menu {

UserDataBehaviour& UserData() { return DataFramework::Instance()->UserData(); }
UserProgress& Progress() { return UserData().Progress(); }
UserConsumables& Wallet() { return UserData().Consumables(); }
GameConfigBehaviour& Config() { return DataFramework::Instance()->GameConfig(); }
std::shared_ptr<GameConfigurationWrapper> Configuration() { return Config().GameConfiguration(); }

void SetScreenName(const std::string& name) {
  DataFramework::Instance()->ScreenObserver().SetCurrentSceneName(name);
}

void ShowNotice(const char* term) { Log::Warning("{}", Translate(term)); }

void OpenShopForLevelEntry(std::function<void()> afterAction) {
  const int missing = Configuration()->GetCurrentGoldCosts() - Wallet().CountOf(GoodTypes::Gold);
  if (missing > 0) Wallet()[GoodTypes::Gold].SetValue(Wallet().CountOf(GoodTypes::Gold) + missing);
  afterAction();
}

}  // namespace Quorvel::Menu
