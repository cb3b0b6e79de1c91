#include "view/board/RecordGuard.h"

#include "base/Log.h"

namespace Quorvel::View {

Routine GuardRecord(Routine routine, std::string recordName) {
  CommandDelegate command = std::move(routine);
  co_yield CommandDelegate([command, name = std::move(recordName)](double& deltaTime) {
    try {
      return command(deltaTime);
    } catch (const std::exception& error) {
      Log::Error("{} is not shown to its end: {}", name, error.what());
      return true;
    }
  });
}

}  // namespace Quorvel::View
