#pragma once

#include "engine/ui/UiControl.h"
#include "meta/economy/rewards/GiftEffectBasic.h"

namespace Quorvel {

// The bar comes to the popup, the gifts fly into it, and the bar goes. The popup ticks the bar meanwhile.
Routine CollectGifts(Handle<Component> popup, Handle<GiftEffectBasic> gifts,
                     const View::GiftEffectAnimValues& timings, GiftCollectOptions options,
                     Handle<UiControl> button);

}  // namespace Quorvel
