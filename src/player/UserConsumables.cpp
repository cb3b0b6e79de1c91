#include "player/UserConsumables.h"

#include "base/Types.h"
#include "core/Assert.h"

namespace Quorvel {

Setting<int>& UserConsumables::operator[](GoodTypes good) { return GoodsDict[NameOf(good)]; }

int UserConsumables::CountOf(GoodTypes good) const {
  const Setting<int>* counter = GoodsDict.Find(NameOf(good));
  return counter ? counter->Value() : 0;
}

void UserConsumables::HoldRewardGoods(const Goods& goods) {
  for (const auto& [good, amount] : goods) IncreaseGoodOnHoldBy(good, amount);
}

void UserConsumables::ReleaseRewardGoods(const Goods& goods) {
  for (const auto& [good, amount] : goods) IncreaseGoodOnHoldBy(good, -amount);
}

int UserConsumables::IncreaseGoodOnHoldBy(GoodTypes good, int value) {
  const int amount = onHold_[good] += value;
  Assert::IsTrue(amount >= 0, [&] { return fmt::format("{} {} on hold", amount, NameOf(good)); });
  return amount;
}

int UserConsumables::GetGoodOnHold(GoodTypes good) const {
  const auto found = onHold_.find(good);
  return found == onHold_.end() ? 0 : found->second;
}

}  // namespace Quorvel
