#pragma once

namespace Quorvel {

// What the build of this very program has packed of the assets, as a path from the project's own folder.
extern const char* const PackedFolder;

}  // namespace Quorvel
