/*
 * Registers the parts of the effect; it has no logic here.
 */
#include "view/effects/RemainingCardsEffect.h"

namespace Quorvel::View {

COMPONENT(RemainingCardsEffect, Component,
          FIELDS(remainingCardsEffectAnimator_, animationPivot_, coinEffect_, goldText_))

}  // namespace Quorvel::View
