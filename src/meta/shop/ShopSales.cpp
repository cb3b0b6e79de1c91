#include "meta/shop/ShopSales.h"

#include "framework/config/GameConfiguration.h"
#include "meta/microevents/MicroEventsManager.h"
#include "player/Lookups.h"

namespace Quorvel {
namespace {

using enum MicroEvent::Effect;

struct Sale {
  MicroEvent::Effect Effect{};
  MicroEventSetting* Setting = nullptr;
  std::string Bonus;
};

std::optional<Sale> FindSale(const std::string& productId) {
  constexpr std::array effects{ShopSale, ShopSaleLimited};
  for (const auto& [effect, sale] : MicroEventsManager::Instance().GetActiveMicroEvents(effects)) {
    const std::string* bonus = sale.first.BonusBundle(*sale.second).Find(productId);
    if (bonus && (effect != ShopSaleLimited || sale.second->Limit.Value() > 0))
      return Sale{effect, sale.second, *bonus};
  }
  return std::nullopt;
}

}  // namespace

std::shared_ptr<const Bundle> ShopSales::BonusFor(const std::string& productId) {
  const auto sale = FindSale(productId);
  return sale ? Lookups::Configuration()->GetBundleById(sale->Bonus) : nullptr;
}

void ShopSales::Use(const std::string& productId) {
  const auto sale = FindSale(productId);
  if (!sale || sale->Effect != ShopSaleLimited) return;
  sale->Setting->Limit.Add(-1);
  if (sale->Setting->Limit.Value() >= 1) return;
  for (const auto& [me, setting] : MicroEventsManager::Instance().GetActive()) {
    if (setting == sale->Setting && me->effects.size() == 1)  // one with more effects goes on
      return setting->DeactivateIfPossible(*me, true, Placements::None, ItemEndReason::SoldOut);
  }
}

}  // namespace Quorvel
