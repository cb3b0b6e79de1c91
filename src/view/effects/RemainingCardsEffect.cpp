#include "view/effects/RemainingCardsEffect.h"

#include "core/Assert.h"

namespace Quorvel::View {

COMPONENT(RemainingCardsEffect, Component,
          FIELDS(remainingCardsEffectAnimator_, animationPivot_, coinEffect_, goldText_))

void RemainingCardsEffect::OnWake() {
  Assert::IsNotNull(remainingCardsEffectAnimator_, "remainingCardsEffectAnimator");
  Assert::IsNotNull(animationPivot_, "animationPivot");
  Assert::IsNotNull(coinEffect_, "coinEffect");
  Assert::IsNotNull(goldText_, "goldText");
}

}  // namespace Quorvel::View
