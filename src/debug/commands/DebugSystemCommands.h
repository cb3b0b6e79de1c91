#pragma once

#include "engine/ui/UiInputField.h"

namespace Quorvel {

// The game's clock, its memory, and what comes to the map later.
class DebugSystemCommands : public Component {
  COMPONENT_BODY(DebugSystemCommands)
 public:
  void SetTimeScale(std::optional<int> speed);  // what is no number means 1
  void ChangeComingSoonDateTo2Days() { ChangeComingSoonDate(std::chrono::days(2)); }
  void ChangeComingSoonDateTo2Hours() { ChangeComingSoonDate(std::chrono::hours(2)); }
  void ChangeComingSoonDateTo30Minutes() { ChangeComingSoonDate(std::chrono::minutes(30)); }
  void FloodMemory();
  void ForceOnLowMemory();
  void UnloadUnusedAssets();
  void ResetAllLevels();  // switches what cuts lists and panels at their edges
  void ShowDebugConsole();

 private:
  static void ChangeComingSoonDate(std::chrono::milliseconds fromNow);

  Handle<UiInputField> timeScaleText_;
  std::string memoryFiller_ = "wurstbrot";
};

}  // namespace Quorvel
