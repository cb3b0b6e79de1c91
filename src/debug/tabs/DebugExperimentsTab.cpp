#include "debug/tabs/DebugExperimentsTab.h"

namespace Quorvel {

COMPONENT(DebugExperimentInfo, Component, FIELDS(experimentName_, groupsDropdown_, backgroundImage_),
          METHODS(ChangeGroup))
COMPONENT(DebugExperimentsTab, DebugMenuTab)

}  // namespace Quorvel
