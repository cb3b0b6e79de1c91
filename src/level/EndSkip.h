#pragma once

#include <functional>

namespace Quorvel {

// While a level's end is shown, a button skips what is left of it, or speeds it up: the configuration says
// which. Also for its popup.
void OfferEndSkip(std::function<void()> skip);
void HideEndSkip();

}  // namespace Quorvel
