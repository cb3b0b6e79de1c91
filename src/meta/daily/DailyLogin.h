#pragma once

#include <chrono>

// When the player gets his daily reward.
namespace Quorvel {

constexpr std::chrono::hours DailyResetHour{3};  // in the morning its day begins, on the device's clock

// Opens the next day's reward once the server's clock says so; the device's clock may lie.
void UpdateDailyLogin();
bool ShouldHaveDaily();       // by the device's clock
bool ServerConfirmedDaily();  // by the server's
bool CanShowDaily();          // not before the player is far enough
bool FirstDailyNewSessionOnly();
bool IsDailyBlocked();

}  // namespace Quorvel
