#pragma once

#include "debug/DebugMenuTab.h"

namespace Quorvel {

// The developers' menu: a row of pages above the game. It is open while its object is active. Its commands
// stand in components of their own, one for each group on a page, which look at the player anew when they
// become visible.
class DebugMenu : public Component {
  COMPONENT_BODY(DebugMenu)
 public:
  static constexpr const char* AutoSyncKey = "SkipAutoSync";
  static bool SkipAutoSync();
  // Whether levels show the developers' panel.
  inline static bool AdvancedZandrelSceneTools = false;

  void SwitchTab(DebugMenuTab::Type tabToActivateType);
  void CloseDebugMenu();
  const std::vector<Handle<DebugMenuTab>>& Tabs() const { return tabs_; }

  Event<> OnDebugMenuClose, OnZandrelToolsMenuToggle;
  Event<> OnWinLevel;  // the level on the screen is to be won

 protected:
  void OnEnabled() override { ToogleDebugMenu(true); }
  void OnDisabled() override { ToogleDebugMenu(false); }

 private:
  void ToogleDebugMenu(bool active);

  std::vector<Handle<DebugMenuTab>> tabs_;
  bool hasBeenInitialized_ = false;
  Subscription backKey_;
};

}  // namespace Quorvel
