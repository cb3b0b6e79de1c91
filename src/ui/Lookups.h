#pragma once

#include <functional>
#include <memory>
#include <string>

#include "player/Lookups.h"

namespace Quorvel {

class GameConfigurationWrapper;

// What every screen of the menu asks. Whoever calls one includes its header. Objects that are being destroyed
// ask DataFramework::IsNotNull() first.
namespace Menu {

using Lookups::Config;
using Lookups::Progress;
using Lookups::UserData;
using Lookups::Wallet;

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
