#pragma once

#include "engine/ui/UiControl.h"
#include "engine/ui/UiInputField.h"

namespace Quorvel {

// Moves the player through the levels, and resets what counts on the way. Commands that read a field also
// take its value: a script has no fingers to type.
class DebugProgressCommands : public Component {
  COMPONENT_BODY(DebugProgressCommands)
 public:
  void FastStart();  // rich, at the typed level, and past all lessons
  void UnlockLevelsUntil(std::optional<int> level);
  void SetStarsUntil(std::optional<int> level);  // three for each level
  void GetToLastLevel();
  void ClearRewardsTillCurrentLevel();
  void BrowseLevels();
  void WinLevel();
  void ResetSpending();
  void ResetDaily();
  void SkipFTUE();
  void ClearIdentity();  // and ends the program
  void SetAutoSync(bool isOn);
  void SetAdvancedZandrelSceneTools(bool isOn);

  void ResetPrediction();
  void UpdateFirebasePrediction(std::optional<double> prediction);
  void TriggerPredictionDropdown();

  // Also back. Nothing is paid for the way, and the servers' copy stands there, too.
  static void MoveTo(int levelNumber, int stars);

 protected:
  void OnEnabled() override;

 private:
  std::optional<int> LevelNumber(std::optional<int> given) const;

  Handle<UiInputField> levelText_, predictionText_;
  Handle<UiToggle> autoSyncToggle_, levelToolsToggle_;
};

}  // namespace Quorvel
