#pragma once

namespace Quorvel {

class LocalBackend;

// Clubs whose members play, talk, ask and help.
void OfferClubFunctions(LocalBackend& backend);

}  // namespace Quorvel
