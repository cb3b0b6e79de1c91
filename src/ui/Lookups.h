#pragma once

#include <functional>
#include <memory>
#include <string>

namespace Quorvel {

class GameConfigBehaviour;
class GameConfigurationWrapper;
class UserConsumables;
class UserDataBehaviour;
class UserProgress;

// What every screen of the menu asks. Whoever calls one includes its header. Objects that are being destroyed
// ask DataFramework::IsNotNull() first.
namespace Menu {

UserDataBehaviour& UserData();
UserProgress& Progress();
UserConsumables& Wallet();
GameConfigBehaviour& Config();
std::shared_ptr<GameConfigurationWrapper> Configuration();

// "Title", "Menu" or "Game".
void SetScreenName(const std::string& name);
std::string ScreenName();
// A sentence by its term, with a button to close it.
void ShowNotice(const char* term);
// For a player who can't pay the next level. The action comes when he is back.
void OpenShopForLevelEntry(std::function<void()> afterAction);

}  // namespace Menu
}  // namespace Quorvel
