#pragma once

#include "engine/text/Label.h"
#include "meta/battlepass/BattlePassRewardButtonUI.h"

namespace Quorvel {

// A level of the pass: a lantern of the garland with its number, between the free reward and the golden one.
// Leaves hide what is still to come. The last row is the final reward.
class BattlePassStageUI : public Component {
  COMPONENT_BODY(BattlePassStageUI)
 public:
  static constexpr const char *TriggerUnlockStage = "UnlockStage",
                              *TriggerUnlockStageRope = "UnlockStageRope";

  void InitUI(int level, PopupBattlePassPage& page);
  void Show(const BattlePassLook& look);
  void PlayUnlock(const BattlePassLook& look);  // this level is reached
  void PlayRope();                              // the garland grows down to it
  void PlayTicketUnlock();                      // the golden pass begins
  void ResetUI();                               // closes the bubbles
  int Level() const { return level_; }

 private:
  void LoadAssets(const BattlePassAddressable& skin);

  Handle<BattlePassRewardButtonUI> freeButtonUI_, paidButtonUI_;
  Handle<SceneObject> levelIconRoot_, curtainParent_;
  Handle<UiImage> activeLevelIcon_, inActiveLevelIcon_, backgroundSprite_, curtainLeftSprite_,
      curtainRightSprite_, spotlightSprite_, rope1Sprite_, rope2Sprite_, ropeEndSprite_;
  Handle<Label> levelIconText_;
  Handle<Animator> stageAnimator_;
  int level_ = 0;
};

}  // namespace Quorvel
