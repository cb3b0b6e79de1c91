#pragma once

#include "core/types/Bundle.h"

namespace Quorvel {

struct AnalyticsItemReceivedData;

namespace Album {

// Opens the bundle's packs for the player: draws their stickers, puts them into the album, and notes them in
// both records. All packs of a bundle are drawn against the album as it was before. Whether there were any:
// none before he has an album, and a kind that it doesn't know holds nothing.
bool OpenPacks(Bundle& bundle, AnalyticsItemReceivedData& record);

}  // namespace Album
}  // namespace Quorvel
