#include "tutorial/FTUEBehaviour.h"

#include "presentation/flow/WaitFor.h"
#include "tutorial/FTUEManager.h"

namespace Quorvel {

COMPONENT(FTUEBehaviour, Component)

FTUEManager& FTUEBehaviour::Manager() { return FTUEManager::Instance(); }

Routine FTUEBehaviour::ShowPopupAndWaitForInterception(Tutorial::PopupData data, InterceptionTargets targets,
                                                       InterceptionLook look,
                                                       std::vector<HighlightGroup> groups) {
  Manager().ShowPopup(std::move(data));
  co_yield Manager().WaitForInterceptionAny(std::move(targets), std::move(look), std::move(groups));
  Manager().HidePopup();
}

CommandDelegate FTUEBehaviour::WaitOrAbort(CommandCondition isDone, std::string_view what, double limit) {
  const auto stop = [what = std::string(what)] { return Manager().Stop("no " + what); };
  return Commands::Sequence(WaitFor(isDone, limit),
                            Commands::Condition(isDone, Commands::None(), Commands::Defer(stop)));
}

}  // namespace Quorvel
