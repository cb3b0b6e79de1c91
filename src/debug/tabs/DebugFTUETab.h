#pragma once

#include "debug/DebugMenuTab.h"
#include "engine/template/Template.h"
#include "engine/ui/UiControl.h"

namespace Quorvel {

// A switch for each lesson that the program knows: on for those that the player has had.
class DebugFTUETab : public DebugMenuTab {
  COMPONENT_BODY(DebugFTUETab)
 public:
  void Init(DebugMenu& debugMenu) override;
  void Refresh() override;
  void FastStart() override { FinishAllAFTUE(); }

  static void ToggleFTUE(const std::string& ftueName, bool active);
  void FinishAllAFTUE();
  void RestoreAllFTUE();

 private:
  void SetupFTUECheckbox(const ClassInfo& type);

  Handle<SceneObject> ftueMenuContent_, ftueGameplayContent_;
  TemplateRef checkbox_;
  std::vector<std::pair<Handle<UiToggle>, std::string>> ftueToggles_;
};

}  // namespace Quorvel
