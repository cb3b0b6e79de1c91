#pragma once

#include "presentation/popups/PopupBase.h"

namespace Quorvel {

// For a popup that closes after the one that opens above it next: it goes as soon as that has come. So
// whoever has taken his goods doesn't find it once more, with a chest that is closed or a button that is
// gone.
void FadeWhenCovered(PopupBase& popup);

}  // namespace Quorvel
