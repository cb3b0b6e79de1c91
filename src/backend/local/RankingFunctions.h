#pragma once

namespace Quorvel {

class LocalBackend;

// Tournaments, the crown run, and who is the best of all players and clubs.
void OfferRankingFunctions(LocalBackend& backend);

}  // namespace Quorvel
