#pragma once

#include "commands/Commands.h"
#include "engine/animation/Animator.h"
#include "engine/text/Label.h"
#include "engine/ui/UiControl.h"
#include "meta/missions/MissionBoard.h"

namespace Quorvel {

// A mission on the clothesline: what it asks for, how far it is, and another one for gold.
class MissionView : public Component {
  COMPONENT_BODY(MissionView)
 public:
  void Show(const MissionCard& card);  // as the player left it
  void UpdateChangePrice();
  UiButton& ChangeButton() const { return *changeButton_; }
  SceneObject& BonusReward() const { return *bonusReward_; }  // of a golden one

  Routine ShowReveal(MissionCard card, int index);  // turns over to a new one
  Routine ShowProgress(MissionCard card);           // up to where it is now
  Routine ShowComplete(bool isGolden);              // a stamp
  CommandDelegate Leave();

 private:
  void SetMeter(float value, int target);

  Handle<UiImage> icon_, fillBar_;
  std::vector<SpriteRef> allIcons_;  // by type
  Handle<Label> missionText_, counter_, changeWord_, changeCost_;
  Handle<SceneObject> completedFrame_, simpleCard_, goldCard_, bonusReward_, meter_;
  Handle<UiButton> changeButton_;
  Handle<Animator> missionAnimator_;
};

}  // namespace Quorvel
