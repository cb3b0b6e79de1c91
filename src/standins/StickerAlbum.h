#pragma once

#include "core/types/Bundle.h"

namespace Quorvel {
struct AnalyticsItemReceivedData;

// Stands for the sticker album: nobody has one.
namespace StickerAlbum {
// Opens the bundle's packs for the player, notes the cards in both records, and tells whether there were any.
inline bool OpenPacks(Bundle& /*bundle*/, AnalyticsItemReceivedData& /*record*/) { return false; }
}  // namespace StickerAlbum
}  // namespace Quorvel
