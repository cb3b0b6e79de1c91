#pragma once

#include <filesystem>

namespace Quorvel {

// Reads styles/palette.json below the assets folder, so that documents can name its colours. A missing file
// leaves the colours as they are; a faulty entry is reported and left out.
void LoadPalette(const std::filesystem::path& assets);

}  // namespace Quorvel
