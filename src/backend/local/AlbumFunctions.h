#pragma once

#include "base/Json.h"

namespace Quorvel {

// Sticker albums follow each other without a gap. Their number grows, as the one that ended last never comes
// again.
void ServeAlbum(Json& gameConfiguration);

}  // namespace Quorvel
