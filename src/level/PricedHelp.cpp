#include "level/PricedHelp.h"

namespace Quorvel {

int PricedHelp::GetFinalCost() const {
  return DiscountEffectView::GetFinalCost(microEventData_, GetCost(), MicroEventEffect(), isFTUERunning_);
}

void PricedHelp::SetIsFTUERunning(bool isRunning) {
  isFTUERunning_ = isRunning;
  Refresh();
}

void PricedHelp::UpdateOffer(bool isActive) {
  if (!isActive) microEventData_.Remove(MicroEventEffect());
  Refresh();
}

}  // namespace Quorvel
