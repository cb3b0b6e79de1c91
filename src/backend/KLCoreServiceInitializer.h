#pragma once

namespace Quorvel::KLCoreServiceInitializer {

// Starts the maker's services for accounts, texts and the player's choices, in the order in which they need
// one another.
void Initialize();

}  // namespace Quorvel::KLCoreServiceInitializer
