#pragma once

#include <functional>

#include "backend/ComposedErrorCode.h"

namespace Quorvel {

class PopupError;

// Tells the player that a server can't be reached or refused, with the code for the support.
PopupError* ShowServerUnreachablePU(const ComposedErrorCode& errorCode,
                                    std::function<void()> afterAction = {});

}  // namespace Quorvel
