#pragma once

#include <optional>

#include "base/Routine.h"
#include "core/types/PopupShopReason.h"
#include "level/GameState.h"
#include "presentation/flow/Answer.h"

namespace Quorvel {

// Ends when the player has left the shop. Who came because he can't pay a level, and still can't, gets what
// is missing, and the answer tells so: nobody is kept from playing by a shop that sells nothing for money.
Routine VisitShop(PopupShopReason reason, ShopOptions options, std::optional<Level::GameState> gameState,
                  Answer<bool> hasGift);

}  // namespace Quorvel
