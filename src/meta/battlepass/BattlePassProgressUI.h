#pragma once

#include "commands/Commands.h"
#include "engine/animation/Animator.h"
#include "engine/text/Label.h"
#include "engine/ui/UiImage.h"

namespace Quorvel {

// The meter above the levels of the pass. It begins with what the player saw last and then plays what came
// since.
class BattlePassProgressUI : public Component {
  COMPONENT_BODY(BattlePassProgressUI)
 public:
  static constexpr const char* ProgressCompleteTrigger = "ProgressComplete";

  void PresetUI();  // as it was seen last
  void SetProgressBar(int currentPoint, int requiredPoints, int level);
  // Fills and empties for each level that was completed, then rests at the points of the current one. Then
  // the player has seen them.
  Routine UpdateUI();
  void MarkSeen(int level, int points);  // at once
  void OnHit();                          // something landed in it

 private:
  CommandDelegate UpdateProgressBar(int currentPoint, int requiredPoints, int currentLevel);

  Handle<UiImage> progressImg_;
  Handle<Label> levelText_, progressText_;
  Handle<SceneObject> content_, doneText_;  // behind the last level nothing is left to fill
  Handle<Animator> animator_;
};

}  // namespace Quorvel
