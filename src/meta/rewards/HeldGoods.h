#pragma once

#include "base/OrderedMap.h"
#include "core/types/GoodTypes.h"
#include "presentation/flow/Busy.h"

namespace Quorvel {

// Goods that are paid but still have to fly: the top bar counts them when this ends. Hold them in the
// frame in which they are granted.
Busy HoldBack(const OrderedMap<GoodTypes, int>& goods);

// Gold that the wallet has already and that flies in at once: the top bar's counter takes a step back by it.
void StepBack(int gold);

}  // namespace Quorvel
