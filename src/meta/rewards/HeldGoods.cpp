#include "meta/rewards/HeldGoods.h"

#include "commands/Commands.h"
#include "framework/DataFramework.h"
#include "player/Lookups.h"
#include "player/UserConsumables.h"
#include "presentation/popups/PopupManager.h"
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

CommandDelegate HoldGoldUntilShown(const OrderedMap<GoodTypes, int>& goods, CommandDelegate popups) {
  const int* gold = goods.Find(GoodTypes::Gold);
  if (!gold) return popups;
  struct Waiting {
    Busy Held;
    Subscription Shown;
  };
  const auto waiting = std::make_shared<Waiting>();
  waiting->Held = HoldBack({{GoodTypes::Gold, *gold}});
  const auto begin = [waiting, isAlone = goods.size() == 1] {
    if (isAlone) return waiting->Held.End();  // its popup holds it back itself
    waiting->Shown = PopupManager::Instance().PopupShown.Subscribe(
        [held = &waiting->Held](PopupManager*, const ClassInfo*) { held->End(); });
  };
  return Commands::Sequence(Commands::Do(begin), std::move(popups),
                            Commands::Do([waiting] { *waiting = {}; }));
}

void StepBack(int gold) {
  if (TopBar* bar = TopBar::Instance()) bar->GetGoldRefAndUpdateAmount(gold);
}

}  // namespace Quorvel
