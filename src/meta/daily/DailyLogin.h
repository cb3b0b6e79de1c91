#pragma once

// When the player gets his daily reward. Its day begins at 3 in the morning on the device's clock.
namespace Quorvel {

// Opens the next day's reward once the server's clock says so; the device's clock may lie.
void UpdateDailyLogin();
bool ShouldHaveDaily();       // by the device's clock
bool ServerConfirmedDaily();  // by the server's
bool CanShowDaily();          // not before the player is far enough
bool FirstDailyNewSessionOnly();
bool IsDailyBlocked();

}  // namespace Quorvel
