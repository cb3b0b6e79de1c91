#include "core/AppVersion.h"

namespace Quorvel {

std::string_view AppVersion() { return GAME_VERSION; }
std::string_view SourceRevision() { return GAME_REVISION; }

}  // namespace Quorvel
