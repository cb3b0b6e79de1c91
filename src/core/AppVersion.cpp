#include "core/AppVersion.h"

namespace Quorvel {

std::string_view AppVersion() { return GAME_VERSION; }
std::string_view SourceRevision() { return GAME_REVISION; }
std::int64_t AppBuildDate() { return std::int64_t{GAME_BUILD_DAY} * 24 * 3600 * 1000; }

}  // namespace Quorvel
