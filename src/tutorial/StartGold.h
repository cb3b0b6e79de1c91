#pragma once

// The gold that everybody begins with. It comes once, with the first won level or the lesson in it, and stays
// out of the top bar until the map has shown it.
namespace Quorvel::StartGold {

void Credit();  // if it hasn't come
bool IsHeld();  // the bar doesn't show it yet
void Release();

}  // namespace Quorvel::StartGold
