#pragma once

namespace Quorvel {

class LocalBackend;

// What is sold for diamonds.
void OfferShopFunctions(LocalBackend& backend);

}  // namespace Quorvel
