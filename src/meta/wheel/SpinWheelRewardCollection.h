#pragma once

#include "core/types/Bundle.h"
#include "engine/animation/Animator.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/template/Template.h"
#include "engine/text/Label.h"
#include "engine/ui/UiControl.h"
#include "engine/ui/UiImage.h"
#include "meta/wheel/SpinWheelWedgeBG.h"

namespace Quorvel {

// What the wheel has brought, large and in the light. Prize and spin are booked when it appears; the player
// only lets the prize fly into the top bar.
class SpinWheelRewardCollection : public Component {
  COMPONENT_BODY(SpinWheelRewardCollection)
 public:
  static constexpr const char *TriggerDefault = "CollectDefault", *TriggerCollectItem = "CollectItem",
                              *TriggerCollectItemGold = "CollectItemJackpot";

  // `onClose` is called once, when the prize has been collected.
  void ShowRewardanel(const Bundle& bundle, const LuckyWheel& wheel, const SpinWheelWedgeBG& currentWedge,
                      bool useGiftBox, std::function<void()> onClose);
  void OnCollectRewardClick();

 private:
  void Book(const LuckyWheel& wheel);
  void ShowAmount(int amount);
  Routine ShowGold();
  Routine Collect();
  CommandDelegate ClaimReward();

  TemplateRef transitionTemplate_;
  Handle<Animator> rewardCollectAnimator_;
  Handle<UiImage> titleWon_, jackpotRibbon_, rewardImage_, rewardGoldImage_, puGlow_, puRays_;
  Handle<Label> titleJackpot_, rewardText_;
  SpriteRef jackpotGold_;  // of any other win the wedge's own picture is shown
  Handle<ParticleSystem> goldParticle_;
  Handle<UiControl> collectButton_;
  std::shared_ptr<const GoodAssetProvider> goodAssetProvider_;

  Bundle bundle_;
  int amount_ = 0;
  bool isGold_ = false, useGiftBox_ = false, collectingReward_ = false;
  std::function<void()> onClose_;
};

}  // namespace Quorvel
