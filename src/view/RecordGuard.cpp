#include "view/RecordGuard.h"

#include "base/Log.h"

namespace Quorvel::View {

Routine GuardRecord(Routine routine, ResultKind kind) {
  CommandDelegate command = std::move(routine);
  co_yield CommandDelegate([command, kind](double& deltaTime) {
    try {
      return command(deltaTime);
    } catch (const std::exception& error) {
      Log::Error("{} is not shown to its end: {}", NameOf(kind), error.what());
      return true;
    }
  });
}

Routine SkipRecord(const Result::BaseResult* record, const ViewCore& view) {
  Log::Warning("No suitable method found for '{}' in '{}'", record ? NameOf(record->Kind) : "",
               view.Class().Name);
  return Commands::EmptyCoroutine();
}

}  // namespace Quorvel::View
