#include "meta/rewards/HeldGoods.h"

#include "framework/DataFramework.h"
#include "player/Lookups.h"
#include "player/UserConsumables.h"
#include "ui/topbar/TopBar.h"

namespace Quorvel {

Busy HoldBack(const OrderedMap<GoodTypes, int>& goods) {
  Lookups::Wallet().HoldRewardGoods(goods);
  Lookups::Wallet().RaiseHeldGoodsChanged();
  return Busy(WhileAlive(*DataFramework::Instance(), [goods] {
    if (DataFramework::IsNull()) return;  // the game is closing
    Lookups::Wallet().ReleaseRewardGoods(goods);
    Lookups::Wallet().RaiseHeldGoodsChanged();
  }));
}

void StepBack(int gold) {
  if (TopBar* bar = TopBar::Instance()) bar->GetGoldRefAndUpdateAmount(gold);
}

}  // namespace Quorvel
