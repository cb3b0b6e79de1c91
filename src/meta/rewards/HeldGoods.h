#pragma once

#include "base/CommandDelegate.h"
#include "base/OrderedMap.h"
#include "core/types/GoodTypes.h"
#include "presentation/flow/Busy.h"

namespace Quorvel {

// Goods that are paid but still have to fly: the top bar counts them when this ends. Hold them in the
// frame in which they are granted.
Busy HoldBack(const OrderedMap<GoodTypes, int>& goods);

// Gold that is granted long before the popups that show it have their turn: no counter tells it meanwhile.
CommandDelegate HoldGoldUntilShown(const OrderedMap<GoodTypes, int>& goods, CommandDelegate popups);

// Gold that the wallet has already and that flies in at once: the top bar's counter takes a step back by it.
void StepBack(int gold);

}  // namespace Quorvel
