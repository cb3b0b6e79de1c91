#include "meta/ads/AdGoldButtonEffect.h"

#include "commands/CommandBehaviour.h"
#include "commands/TransformTweens.h"
#include "core/Assert.h"
#include "meta/ads/AdHandler.h"
#include "meta/rewards/GiftEffect.h"
#include "presentation/popups/PopupManager.h"

namespace Quorvel {

COMPONENT(AdGoldButtonEffect, Component,
          FIELDS(goldText_, (adButton_, MayBeUnbound), jumpingGold_,
                 (particleGoldImpactTransform_, MayBeUnbound), (adGoldAnimator_, MayBeUnbound), animProvider_,
                 curveX_, curveY_))

void AdGoldButtonEffect::OnWake() {
  if (!jumpingGold_) return;
  Assert::IsTrue(particleGoldImpactTransform_ && adGoldAnimator_ && animProvider_, "what jumping gold needs");
  adGoldAnimator_->SetKeepsStateWhileDisabled(true);
}

void AdGoldButtonEffect::OnEnabled() {
  if (jumpingGold_) adGoldAnimator_->SetTrigger(ResetTrigger);
}

Routine AdGoldButtonEffect::OnAdButtonClicked(RewardedPlacement placement, Handle<SceneObject> totalGold,
                                              std::function<void()> credit, int adReward,
                                              Handle<GiftEffect> updatedGift) {
  const auto fly = WhileAlive(*this, [this, totalGold, adReward, updatedGift] {
    const View::AdGoldAnimValues& timings = animProvider_->AdGoldEffectValues();
    const double arrival = timings.DurationTextMoving();
    CommandDelegate countUp = Commands::None();
    if (updatedGift) {
      const Handle<SceneObject> gift(updatedGift->Object());
      countUp = Commands::Parallel(
          Commands::Sequence(Commands::WaitForSecondsSafe(arrival), Commands::SetActive(gift, true)),
          updatedGift->UpdateAmount(adReward, 1, arrival));
    }
    const glm::vec2 target = totalGold ? totalGold->Position() : goldText_->Object().Position();
    return Commands::Sequence(PlayTextGoldAnimation(timings, target, std::move(countUp)),
                              Commands::ScaleTo(Object(), 0, 0));
  });
  const auto onRewarded = [credit, fly] {
    credit();
    Commands::RunOn(Commands::Sequence(Commands::WaitForSeconds(0.5), Commands::Defer(fly)),
                    PopupManager::Instance());
  };
  return AdHandler::OnAdButton(adButton_.Get(), placement, onRewarded);
}

// Half of the way up is enough: the text rises from its button, and the sparks take over.
CommandDelegate AdGoldButtonEffect::PlayTextGoldAnimation(const View::AdGoldAnimValues& timings,
                                                          const glm::vec2& finalPos,
                                                          CommandDelegate updateGift) {
  const Handle<SceneObject> text(goldText_->Object()), impact(particleGoldImpactTransform_);
  const glm::vec3 start = text->Position();
  const auto claim = WhileAlive(*this, [this] {
    adGoldAnimator_->SetEnabled(true);
    adGoldAnimator_->SetTrigger(TextGoldClaimAnimationTrigger);
  });
  const auto move = WhileAlive(*this, [this, text, start, finalPos](double t) {
    const auto time = static_cast<float>(t);
    text->SetPosition({start.x + curveX_.Evaluate(time) * (finalPos.x - start.x),
                       start.y + curveY_.Evaluate(time) * (finalPos.y - start.y) * 0.5f, start.z});
  });
  const auto place = [impact, finalPos] {
    if (impact) impact->SetPosition({finalPos, 0});
  };
  const auto putBack = [text, start] {
    if (text) text->SetPosition(start);
  };
  return Commands::Parallel(
      Commands::Sequence(Commands::Do(claim), Commands::WaitForSecondsSafe(timings.DelayBeforeMovingText()),
                         Commands::Parallel(Commands::Duration(move, timings.DurationTextMoving()),
                                            Commands::Do(place), std::move(updateGift))),
      Commands::DelayedAction(1.5, putBack));
}

CommandDelegate AdGoldButtonEffect::MoveAndDestroy(const View::AdGoldAnimValues& timings,
                                                   const glm::vec2& finalPos,
                                                   float timeToAchieveHorizontalFinalPos) {
  const Handle<SceneObject> effect(Object());
  return Commands::Sequence(
      Commands::MoveTo(Object(), {finalPos, 0}, timeToAchieveHorizontalFinalPos, Ease::OutSin(), true),
      Commands::WaitForSecondsSafe(timings.AdGoldGiftEffectDuration()), Commands::Destroy(effect));
}

}  // namespace Quorvel
