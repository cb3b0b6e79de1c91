#pragma once

#include <functional>
#include <string>

// What every screen of the menu asks.
namespace Quorvel::Menu {

// "Title", "Menu" or "Game".
void SetScreenName(const std::string& name);
std::string ScreenName();
// A sentence by its term, with a button to close it.
void ShowNotice(const char* term);
// For a player who can't pay the next level. The action comes when he is back.
void OpenShopForLevelEntry(std::function<void()> afterAction);

}  // namespace Quorvel::Menu
