#pragma once

namespace Quorvel {

// What the build of this very program has packed, as paths from the project's own folder: the assets with the
// configuration in tests/config, and what ships.
extern const char* const PackedFolder;
extern const char* const ShippedFolder;

}  // namespace Quorvel
