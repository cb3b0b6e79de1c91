#include "meta/offers/BenefitLabel.h"

#include "core/extension/Extensions.h"
#include "core/services/Store.h"
#include "framework/config/GameConfiguration.h"
#include "meta/shop/purchase/Price.h"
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

// How much more it holds than it costs.
int PercentageBonusOf(const Bundle& bundle, const Prices& prices) {
  constexpr int most = 999;
  if (HasFixedBonus(bundle))
    return std::isfinite(*bundle.minGoldBonus) ? static_cast<int>(std::clamp(*bundle.minGoldBonus, 0.0, 1e6))
                                               : 0;
  if (prices.Now <= 0) return most;
  return Extension::RoundPercentage(((prices.Old / prices.Now).ToDouble() - 1) * 100);
}

constexpr int least = 10;

}  // namespace

BenefitLabelType LabelTypeOf(const QuorvelOffer& offer, int bundle) {
  return offer.appearance ? offer.appearance->ParsedBenefitLabel(bundle) : BenefitLabelType::None;
}

std::optional<BenefitLabel> GetBenefitLabel(const Bundle& bundle, double goldFactor, BenefitLabelType type) {
  const auto prices = PricesOf(bundle, goldFactor);
  const int bonus = prices ? PercentageBonusOf(bundle, *prices) : 0;
  if (type == BenefitLabelType::None || bonus < least) return std::nullopt;
  if (type == BenefitLabelType::CrossedOut) return BenefitLabel{prices->OldText, type, bonus};
  if (type == BenefitLabelType::BonusValue) {
    const int times = static_cast<int>(std::nearbyint(bonus / 100.0));
    if (times == 0) return std::nullopt;  // "0x" would say that there is nothing
    return BenefitLabel{fmt::format("{}x", times), type, bonus};
  }
  return BenefitLabel{fmt::format("+{}%", bonus), type, bonus};
}

bool HasActiveBonus(const Bundle& bundle, double goldFactor, BenefitLabelType type) {
  if (type == BenefitLabelType::CrossedOut) return false;
  const auto prices = PricesOf(bundle, goldFactor);
  if (prices) return PercentageBonusOf(bundle, *prices) > least;
  return GetPriceKind(Lookups::Configuration()->GetProductById(bundle.productId).get()) == PriceKind::Free;
}

}  // namespace Quorvel
