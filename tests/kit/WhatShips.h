#pragma once

#include <cstdlib>

#include "core/Logger.h"
#include "framework/config/BuiltInTexts.h"
#include "framework/config/GameConfiguration.h"
#include "tests/kit/PackedFolder.h"

namespace Quorvel {

// For tests of the configuration that ships: in place of the tests' own. It stands first among the bases, as
// the engine asks once for its folders.
struct WhatShips {
  WhatShips() {
    Logger::Start();
    const BuiltInTexts texts(ShippedFolder);
    struct : PlayerFacts {
      int LevelIndex() const override { return 0; }
    } nobody;
    GameConfiguration document(nobody);
    document.LoadBaseConfig();
    if (!document.Configuration())
      throw std::runtime_error("it can't be read: BuiltInConfiguration in test_framework tells why");
    ::setenv("GAME_PACKED", ShippedFolder, true);
  }
  ~WhatShips() { ::setenv("GAME_PACKED", before_.c_str(), true); }

 private:
  const std::string before_ = std::getenv("GAME_PACKED");
};

}  // namespace Quorvel
