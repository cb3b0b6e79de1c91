#include "view/AnimationValuesProvider.h"

namespace Quorvel::View {

RECORD(RemainingCardsEffectAnimValues, interval, startToFade, fadingDuration, noGoldRestTimeout)
DATA_ASSET(AnimationValuesProvider, FIELDS(remainingCardsEffect_))

}  // namespace Quorvel::View
