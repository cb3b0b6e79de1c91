#pragma once

#include "engine/animation/Animator.h"
#include "engine/template/Template.h"
#include "engine/text/Label.h"
#include "engine/ui/LayoutGroup.h"
#include "meta/rewards/ShortRewardTransition.h"
#include "presentation/flow/Busy.h"

namespace Quorvel {

// A line of gold in a popup. Collecting it turns it into a cloud that flies into the top bar while the number
// runs down.
class GoldPreview : public Component {
  COMPONENT_BODY(GoldPreview)
 public:
  void SetGold(int goldValue);
  CommandDelegate PlayAnim(const std::string& trigger, int frames);
  void DisableAnimator() { goldAnimator_->SetEnabled(false); }
  // The top bar comes to `topPanel` at once, and goes when the gold has arrived. `finalRewards` takes three
  // times as long.
  CommandDelegate MoveGoldParticlesToTarget(SceneObject& owner, UiRect& topPanel, float initScale,
                                            bool heldGold, bool finalRewards);
  CommandDelegate UpdateTextAnimation(int oldValue, int newValue, bool finalRewards);

 private:
  void Begin(const Handle<SceneObject>& owner, const Handle<UiRect>& topPanel, float initScale,
             bool finalRewards);
  void End();

  Handle<Label> goldText_;
  TemplateRef goldRewardTemplate_;
  SpriteRef goldSprite_;
  Handle<UiRect> rewardRect_;
  Handle<LayoutFitter> contentSizeFitter_;
  Handle<RowLayout> horizontalLayout_;
  Handle<Animator> goldAnimator_;
  Handle<ShortRewardTransition> goldReward_;
  Busy shownBar_;
  int goldAmount_ = 0;
};

}  // namespace Quorvel
