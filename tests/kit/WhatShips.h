#pragma once

#include <cstdlib>
#include <string>

#include "tests/kit/PackedFolder.h"

namespace Quorvel {

// For tests of the configuration that ships: in place of the tests' own. It stands first among the bases, as
// the engine asks once for its folders.
struct WhatShips {
  WhatShips() { ::setenv("GAME_PACKED", ShippedFolder, true); }
  ~WhatShips() { ::setenv("GAME_PACKED", before_.c_str(), true); }

 private:
  const std::string before_ = std::getenv("GAME_PACKED");
};

}  // namespace Quorvel
