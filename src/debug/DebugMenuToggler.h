#pragma once

#include "core/services/DeveloperTools.h"
#include "debug/commands/DebugOutsideCommands.h"
#include "debug/DebugConsole.h"
#include "debug/DebugMenu.h"
#include "debug/LogMemory.h"

namespace Quorvel {

// The layer of the developers' tools: their small button, the menu and the console, above everything else.
// The program makes it at its start if it has this class.
class DebugMenuToggler : public Component, private IDeveloperTools {
  COMPONENT_BODY(DebugMenuToggler)
 public:
  void ToggleDebugMenu();
  void OnSkipFTUEClicked();  // the lesson that runs ends here
  const LogMemory& Log() const { return log_; }

 protected:
  void OnWake() override;
  void OnFrame() override;

 private:
  bool IsConsoleVisible() const override { return console_->Object().IsActive(); }
  void SetConsoleVisible(bool isVisible) override { console_->Object().SetActive(isVisible); }
  bool SkipsAutoSync() const override { return DebugMenu::SkipAutoSync(); }
  bool AreLevelToolsOn() const override { return DebugMenu::AdvancedZandrelSceneTools; }
  std::optional<AdNetworkType> ChosenAds() const override { return DebugAdCommands::ChosenAds(); }
  void ShowSkip(bool isShown);

  Handle<DebugMenu> debugPanelGO_;
  Handle<SceneObject> skipFTUE_;
  Handle<DebugConsole> console_;
  LogMemory log_;
  std::uint32_t structure_ = 0;
  std::vector<Subscription> lessons_;
  std::optional<Service<IDeveloperTools>> service_;
};

}  // namespace Quorvel
