#include "player/UserConsumables.h"

#include "analytics/AnalyticsEvents.h"
#include "analytics/records/GameRecords.h"
#include "base/Log.h"
#include "base/Types.h"
#include "core/Assert.h"
#include "core/Logger.h"
#include "framework/config/GameConfiguration.h"
#include "meta/battlepass/BattlePassManager.h"
#include "meta/collectables/PackOpening.h"
#include "meta/wheel/LuckyWheels.h"
#include "player/Bundles.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"

namespace Quorvel {
namespace {

// "goldCredit": the names of goods begin small in the records.
std::string KeyOf(std::string_view name, std::string_view suffix = {}) {
  std::string key(name);
  key[0] = static_cast<char>(std::tolower(static_cast<unsigned char>(key[0])));
  return key.append(suffix);
}

int ToInt(std::int64_t value) {
  return static_cast<int>(
      std::clamp<std::int64_t>(value, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}

// Notes an amount and, where it has one, its value in gold; returns the value.
std::int64_t Note(AnalyticsItemReceivedData& record, GoodTypes good, int amount, std::string_view suffix) {
  const std::string key = KeyOf(NameOf(good), suffix);
  record.Set<std::int32_t>(key, amount);
  const std::int64_t value = good == GoodTypes::Gold ? amount : UserConsumables::GoldCostOf(good, amount);
  if (value != 0) record.Set<std::int32_t>(key + "Value", ToInt(value));
  return value;
}

void LogOverflow() {
  const auto config = Lookups::Configuration();
  const auto product = config ? config->GetBaseProduct() : nullptr;
  Log::Error("Item overflow ppc:{:.1f} one:{} {}:{}", config ? config->GetAdjustedDollarValue() : 0.0,
             config ? config->GetAdjustedGoldByMultiplier(1) : 0, product ? product->id : "",
             product ? LocalizedPrice(*product).ToString() : "");
}

}  // namespace

Setting<int>& UserConsumables::operator[](GoodTypes good) { return GoodsDict[NameOf(good)]; }

int UserConsumables::CountOf(GoodTypes good) const {
  const Setting<int>* counter = GoodsDict.Find(NameOf(good));
  return counter ? counter->Value() : 0;
}

UserConsumables::Record UserConsumables::UpdateVirtualGoods(
    Record trackingData, const Goods& goods, const std::vector<ImmediateGoodTypes>& immediateGoods,
    const Goods& debits, std::optional<SpinDebit> spinDebit, bool fireDirectly) {
  Bundle bundle;
  bundle.goods = goods;
  bundle.immediateGoods = immediateGoods;
  return UpdateVirtualGoods(std::move(trackingData), bundle, debits, spinDebit, fireDirectly);
}

UserConsumables::Record UserConsumables::UpdateVirtualGoods(Record trackingData, Bundle& bundle,
                                                            const Goods& debits,
                                                            std::optional<SpinDebit> spinDebit,
                                                            bool fireDirectly) {
  Assert::IsNotNull(trackingData, "trackingData != null");
  if (!trackingData) return trackingData;
  AnalyticsItemReceivedData& record = *trackingData;
  bool isChanged = Album::OpenPacks(bundle, record);
  isChanged |= UpdateSpins(record, bundle, spinDebit);
  if (!bundle.id.empty()) record.SetBundleId(bundle.id);
  for (const ImmediateGoodTypes good : bundle.immediateGoods) {
    record.Set<bool>(KeyOf(NameOf(good)), true);
    isChanged = true;
    if (good == ImmediateGoodTypes::BattlePassGoldenActivation && !EnableGoldenPass())
      Logger::Log(LogCode::PendingPurchaseError, "a golden pass came when no pass ran", bundle.id);
  }
  isChanged |= Credit(record, bundle.goods);
  isChanged |= Debit(record, debits);
  if (isChanged) ++bookings_;
  if (fireDirectly && isChanged) Lookups::Analytics().FireItemReceived(trackingData);
  return trackingData;
}

bool UserConsumables::UpdateSpins(AnalyticsItemReceivedData& record, const Bundle& bundle,
                                  const std::optional<SpinDebit>& debit) {
  for (const auto& [wheel, count] : bundle.spins) {
    record.Set<std::int32_t>(fmt::format("LuckyWheel_{}Credit", wheel), count);
    if (!LuckyWheels::IsActive(wheel)) continue;
    Setting<int>& left = LeftLuckySpins[wheel];
    left.Add(count);
    LuckyWheels::GiveSpin(wheel, count, left.Value());
  }
  if (!debit) return !bundle.spins.empty();
  const auto [wheel, count] = *debit;
  record.Set<std::int32_t>(fmt::format("LuckyWheel_{}Debit", wheel), count);
  if (LuckyWheels::IsActive(wheel)) {
    Setting<int>& left = LeftLuckySpins[wheel];
    left.Add(-count);
    LuckyWheels::ClaimSpin(wheel, bundle.id, left.Value());
  }
  return true;
}

bool UserConsumables::Credit(AnalyticsItemReceivedData& record, const Goods& goods) {
  std::int64_t sum = 0;
  bool isChanged = false;
  for (const auto& [good, amount] : goods) {
    Assert::IsTrue(amount >= 0, [&] { return fmt::format("a credit of {} {}", amount, NameOf(good)); });
    if (amount == 0) continue;
    Setting<int>& counter = (*this)[good];
    const std::int64_t total = std::int64_t{counter.Value()} + amount;
    const bool fits = std::in_range<int>(total);
    Assert::IsTrue(fits, [&] { return fmt::format("Won't add {}:{} overflow", NameOf(good), amount); });
    if (!fits) {
      LogOverflow();
      continue;
    }
    counter.SetValue(static_cast<int>(total));
    isChanged = true;
    sum += Note(record, good, amount, "Credit");
  }
  if (sum != 0) record.SetTotalCreditValue(ToInt(sum));
  return isChanged;
}

bool UserConsumables::Debit(AnalyticsItemReceivedData& record, const Goods& debits) {
  std::int64_t sum = 0;
  bool isChanged = false;
  for (const auto& [good, amount] : debits) {
    Assert::IsTrue(amount >= 0, [&] { return fmt::format("a debit of {} {}", amount, NameOf(good)); });
    if (amount == 0) continue;
    Setting<int>& counter = (*this)[good];
    counter.SetValue(ToInt(std::int64_t{counter.Value()} - amount));
    isChanged = true;
    sum += Note(record, good, amount, "Debit");
  }
  if (sum != 0) record.SetTotalDebitValue(ToInt(sum));
  return isChanged;
}

void UserConsumables::SyncProtectedGoods(const Goods& protectedGoods) {
  for (const auto& [good, amount] : protectedGoods) (*this)[good].SetValue(amount);
}

std::int64_t UserConsumables::GoldCostOf(GoodTypes good, int amount) {
  const auto config = Lookups::Configuration();
  if (!config) return 0;
  const Cost& cost = config->GetCurrentCost();
  const auto first = [](const std::vector<int>& costs) { return costs.empty() ? 0 : costs.front(); };
  const std::int64_t costOfOne = good == GoodTypes::FreePlay   ? cost.levelEntry.value_or(0)
                                 : good == GoodTypes::Wildcard ? cost.wildcard.value_or(0)
                                 : good == GoodTypes::CardDraw ? first(cost.cardDraw)
                                 : good == GoodTypes::Undo     ? first(cost.undo)
                                                               : 0;
  return costOfOne * amount;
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
