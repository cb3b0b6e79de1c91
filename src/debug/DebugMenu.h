#pragma once

#include "debug/DebugMenuTab.h"
#include "engine/text/Label.h"
#include "engine/ui/UiSlider.h"

namespace Quorvel {

class UiDropdown;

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
  static void CloseAbove(const Component& part);  // the menu that it stands in, if it does
  void BrowseLevels() { levelBrowser_->SetActive(true); }
  // Fills it anew and quietly chooses its first entry: an empty one, with `haveNullOption`. Its template says
  // who listens.
  static void InitDropDown(UiDropdown& dropdown, std::vector<std::string> options, bool haveNullOption);
  const std::vector<Handle<DebugMenuTab>>& Tabs() const { return tabs_; }

  // The share of the board at which the draw luck aims in levels that the panel starts. Below 0 the level
  // decides.
  double ArtTargetValue() const { return artTargetValue_; }
  void SetTargetValue(double value);
  Event<double> ArtTargetValueChanged;

  Event<> OnDebugMenuClose, OnZandrelToolsMenuToggle;
  Event<> OnWinLevel;  // the level on the screen is to be won

 protected:
  void OnWake() override;
  void OnEnabled() override { ToogleDebugMenu(true); }
  void OnDisabled() override { ToogleDebugMenu(false); }

 private:
  void ToogleDebugMenu(bool active);
  void OnArtTargetValueChange(double value);

  std::vector<Handle<DebugMenuTab>> tabs_;
  Handle<Label> artTargetValueText_;
  Handle<UiSlider> artTargetValueSlider_;
  Handle<SceneObject> levelBrowser_;
  double artTargetValue_ = -1;
  bool hasBeenInitialized_ = false;
  Subscription backKey_, artTargetValueChange_, slider_;
};

}  // namespace Quorvel
