#include "meta/economy/offers/BenefitLabel.h"

#include "core/extension/Extensions.h"
#include "core/services/Store.h"
#include "framework/config/GameConfiguration.h"
#include "meta/economy/purchase/Price.h"
#include "player/Bundles.h"
#include "player/Lookups.h"

namespace Quorvel {
namespace {

struct Prices {
  Decimal Old, Now;
  std::string OldText;
};

std::optional<Prices> PricesOf(const Bundle& bundle, double goldFactor) {
  const auto product = Lookups::Configuration()->GetProductById(bundle.productId);
  const PriceKind kind = GetPriceKind(product.get());
  if (kind == PriceKind::Gold) {
    const int worth = GetTotalAmount(bundle, goldFactor);
    return Prices{worth, GetGoldPrice(*product), Extension::AsGoldCoinString(worth)};
  }
  const IStorePrices* store = Service<IStorePrices>::Get();
  const StoreProduct* sold =
      kind == PriceKind::Money && store ? store->GetProductMeta(product->id, true) : nullptr;
  if (!sold) return std::nullopt;
  const Decimal old = CalculateOldPrice(bundle, goldFactor);
  return Prices{old, sold->Price,
                CurrencyStringFormatter::AsFormattedPriceLike(old, sold->Price, sold->PriceText)};
}

bool HasFixedBonus(const Bundle& bundle) {
  return bundle.minGoldBonus && bundle.maxGoldBonus && *bundle.minGoldBonus == *bundle.maxGoldBonus;
}

}  // namespace

std::optional<BenefitLabel> GetBenefitLabel(const Bundle& bundle, double goldFactor, BenefitLabelType type) {
  const auto prices = PricesOf(bundle, goldFactor);
  if (type == BenefitLabelType::None || !prices || prices->Now <= 0) return std::nullopt;
  const double gain = ((prices->Old / prices->Now).ToDouble() - 1) * 100;
  const int bonus = HasFixedBonus(bundle) ? static_cast<int>(std::clamp(*bundle.minGoldBonus, 0.0, 1e6))
                                          : Extension::RoundPercentage(gain);
  constexpr int least = 10;
  if (bonus < least) return std::nullopt;
  if (type == BenefitLabelType::CrossedOut) return BenefitLabel{prices->OldText, true};
  if (type == BenefitLabelType::BonusValue)
    return BenefitLabel{fmt::format("{}x", static_cast<int>(std::nearbyint(bonus / 100.0)))};
  return BenefitLabel{fmt::format("+{}%", bonus)};
}

}  // namespace Quorvel
