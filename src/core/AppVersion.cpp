#include "core/AppVersion.h"

namespace Quorvel {

std::string_view AppVersion() { return GAME_VERSION; }

}  // namespace Quorvel
