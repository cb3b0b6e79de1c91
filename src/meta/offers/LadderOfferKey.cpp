#include "meta/offers/LadderOfferKey.h"

#include "commands/TransformTweens.h"
#include "core/types/Sounds.h"
#include "meta/rewards/ShortRewardTransition.h"
#include "ui/topbar/TopBar.h"

namespace Quorvel {

COMPONENT(LadderOfferKey, Component, FIELDS(fullSprite_, emptySprite_, keyImage_))
COMPONENT(GenericBundleKeyItem, GenericBundleItem)

void LadderOfferKey::SetIsFilled(bool isFilled) {
  isFilled_ = isFilled;
  keyImage_->SetSprite(isFilled ? fullSprite_ : emptySprite_);
}

void GenericBundleKeyItem::Setup(std::function<LadderOfferKey*()> getCustomTarget) {
  getCustomTarget_ = std::move(getCustomTarget);
  AmountText()->SetText("");
}

CommandDelegate GenericBundleKeyItem::MoveToTopBar(ShortRewardTransition& reward) {
  reward.AmountIndicator()->Object().SetActive(false);
  const Handle<LadderOfferKey> key = getCustomTarget_ ? getCustomTarget_() : nullptr;
  TopBar* bar = TopBar::Instance();
  const auto land = [key] {
    if (!key) return;
    key->SetIsFilled(true);
    key->StartRoutine(Commands::PlayScaleHighlight(key->Object(), 0.3f));
  };
  if (!bar || !key) {
    land();
    return Commands::Destroy(reward.Object());
  }
  return bar->MoveRewardAndDestroy(reward.TransitionAnimator(),
                                   {.Target = TransitionTarget::Custom,
                                    .CustomTarget = key->Object(),
                                    .OnHit = land,
                                    .Sounds = {.hit = SoundEffectType::LadderOfferKeyArrives}});
}

}  // namespace Quorvel
