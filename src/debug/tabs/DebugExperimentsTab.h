#pragma once

#include "debug/DebugMenuTab.h"
#include "engine/text/Label.h"
#include "engine/ui/UiDropdown.h"

namespace Quorvel {

// An experiment with the groups that it has. Nobody makes such rows yet, as only the servers know all groups.
class DebugExperimentInfo : public Component {
  COMPONENT_BODY(DebugExperimentInfo)
 public:
  static constexpr Color NotDistributable{1, 0, 0, 0.1f}, NotActive{0.5f, 0.5f, 1, 0.1f},
      Active{0, 1, 0, 0.1f};

  void ChangeGroup(int /*index*/) {}  // the servers choose the group

 private:
  Handle<Label> experimentName_;
  Handle<UiDropdown> groupsDropdown_;
  Handle<UiImage> backgroundImage_;
};

// Has a fixed text only; the main page names the player's experiments.
class DebugExperimentsTab : public DebugMenuTab {
  COMPONENT_BODY(DebugExperimentsTab)
};

}  // namespace Quorvel
