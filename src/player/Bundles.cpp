#include "player/Bundles.h"

#include "base/Contains.h"
#include "core/Assert.h"
#include "core/extension/Extensions.h"
#include "core/services/Store.h"
#include "framework/config/GameConfiguration.h"
#include "meta/collectables/Album.h"
#include "meta/wheel/LuckyWheels.h"
#include "player/Lookups.h"
#include "player/UserConsumables.h"

namespace Quorvel {
namespace {

using PackKind = CollectablesModel::CardPack::Kind;

// Before the configuration is there nothing costs anything.
const GameConfigurationWrapper& ConfigOrNone() {
  static const GameConfigurationWrapper none;
  const auto config = Lookups::Configuration();
  return config ? *config : none;
}

bool CanGrantStickerPacks() { return Lookups::HasPlayer() && Album::CanGrantStickerPacks(); }

double Within(double least, const std::optional<double>& most, double factor) {
  return std::lerp(least, most.value_or(least), std::clamp(factor, 0.0, 1.0));
}

int ToGold(std::int64_t amount) {
  return static_cast<int>(std::clamp<std::int64_t>(amount, 0, std::numeric_limits<int>::max()));
}

bool HasPacks(const Bundle& bundle) {
  return std::ranges::any_of(bundle.cardPacks, [](const auto& pack) { return pack.second >= 1; });
}

// What the product itself would buy in gold.
double PriceInGold(const Bundle& bundle) {
  const auto product = ConfigOrNone().GetProductById(bundle.productId);
  if (product && !product->price.storeId.empty())
    return PriceOfTier(product->price.tier).ToDouble() * ConfigOrNone().GetAdjustedDollarValue();
  if (product && product->price.goldMultiplier > 0)
    return ConfigOrNone().GetAdjustedGoldByMultiplier(product->price.goldMultiplier);
  Assert::IsTrue(false, [&] {
    return fmt::format("Bonus gold bundles can't be sold for free. BundleID: {}, ProductId: {}", bundle.id,
                       bundle.productId);
  });
  return 0;
}

FocusedItem FindFocusedItem(const Bundle& bundle, const std::string& item, const GoodKind& except) {
  if (item == "Stickers") {
    FocusedItem found;
    for (const auto& [kind, count] : bundle.cardPacks) {
      const auto* best = std::get_if<PackKind>(&found.Item);
      if (except != GoodKind(kind) && (!best || kind > *best)) found = {kind, count};
    }
    return found;
  }
  if (item == "LuckyWheel") {
    using LuckyWheels::WheelAssets;
    for (const auto& [wheel, count] : bundle.spins) {
      const WheelAssets asset = LuckyWheels::AssetOf(wheel);
      if (LuckyWheels::IsActive(wheel) && asset == WheelAssets::Golden && except != GoodKind(asset))
        return {asset, count};
    }
    return {WheelAssets::Regular, 0};
  }
  const auto good = EnumFrom<GoodTypes>(item);
  if (!good) return {};
  constexpr std::array counted = {GoodTypes::Gold,     GoodTypes::FreePlay, GoodTypes::Wildcard,
                                  GoodTypes::CardDraw, GoodTypes::Undo,     GoodTypes::Dice};
  return {*good, Contains(counted, *good) ? AmountOf(bundle, *good) : 0};
}

void AddTo(std::optional<double>& value, const std::optional<double>& other) {
  if (other) value = value.value_or(0) + *other;
}

}  // namespace

int AmountOf(const Bundle& bundle, GoodTypes good) {
  const int* amount = bundle.goods.Find(good);
  return amount ? *amount : 0;
}

int GetGoldValue(const Bundle& bundle, double goldFactor) {
  const int gold = AmountOf(bundle, GoodTypes::Gold);
  const bool hasMultiplier = bundle.minGoldMultiplier.has_value(), hasBonus = bundle.minGoldBonus.has_value();
  Assert::IsTrue((gold > 0) + hasMultiplier + hasBonus != 2,
                 [&] { return "There must be one type of gold. BundleID: " + bundle.id; });
  if (hasMultiplier || hasBonus) {
    const double multiplier = GetGoldMultiplier(bundle, goldFactor);
    return Extension::RoundToFinalAmount(ConfigOrNone().GetAdjustedGoldByMultiplier(multiplier));
  }
  if (gold <= 0) return 0;
  const auto product = bundle.productId.empty() ? nullptr : ConfigOrNone().GetProductById(bundle.productId);
  const int* ofShop =
      product ? ConfigOrNone().GetCurrentShop().products.Find(product->price.storeId) : nullptr;
  return ofShop ? *ofShop : gold;
}

double GetGoldMultiplier(const Bundle& bundle, double goldFactor) {
  Assert::IsTrue(bundle.minGoldMultiplier.has_value() != bundle.minGoldBonus.has_value(),
                 [&] { return "There must be one type of calculated gold set. BundleID: " + bundle.id; });
  if (bundle.minGoldMultiplier)
    return Within(*bundle.minGoldMultiplier, bundle.maxGoldMultiplier, goldFactor);
  if (!bundle.minGoldBonus) return 0;
  const double bonus = Within(*bundle.minGoldBonus, bundle.maxGoldBonus, goldFactor);
  const double total = (bonus / 100 + 1) * PriceInGold(bundle) - GetItemsAmount(bundle);
  const int one = ConfigOrNone().GetAdjustedGoldByMultiplier(1);
  return total <= 0 || one <= 0 ? 0 : total / one;
}

int GetItemsAmount(const Bundle& bundle) {
  std::int64_t sum = 0;
  for (const auto& [good, amount] : bundle.goods) sum += UserConsumables::GoldCostOf(good, amount);
  return ToGold(sum);
}

int GetTotalAmount(const Bundle& bundle, double goldFactor) {
  return ToGold(std::int64_t{GetGoldValue(bundle, goldFactor)} + GetItemsAmount(bundle));
}

Bundle UpdatedGoldCopy(const Bundle& bundle, double goldFactor) {
  Bundle copy = CopyOf(bundle);
  copy.goods[GoodTypes::Gold] = GetGoldValue(bundle, goldFactor);
  copy.minGoldMultiplier = copy.maxGoldMultiplier = copy.minGoldBonus = copy.maxGoldBonus = std::nullopt;
  return copy;
}

Bundle CopyOf(const Bundle& other) {
  Bundle copy;
  copy.id = other.id;
  copy.productId = other.productId;
  copy.clubBundleId = other.clubBundleId;
  return Add(copy, other);
}

Bundle& Add(Bundle& bundle, const Bundle& other) {
  const auto addRange = [](auto& least, auto& most, const auto& otherLeast, const auto& otherMost) {
    if (!most) most = least;
    AddTo(least, otherLeast);
    AddTo(most, otherMost ? otherMost : otherLeast);
  };
  addRange(bundle.minGoldMultiplier, bundle.maxGoldMultiplier, other.minGoldMultiplier,
           other.maxGoldMultiplier);
  addRange(bundle.minGoldBonus, bundle.maxGoldBonus, other.minGoldBonus, other.maxGoldBonus);
  for (const auto& [good, amount] : other.goods) bundle.goods[good] += amount;
  for (const auto& [kind, count] : other.cardPacks) bundle.cardPacks[kind] += count;
  for (const auto& [wheel, count] : other.spins) bundle.spins[wheel] += count;
  for (const ImmediateGoodTypes good : other.immediateGoods) {
    if (!Contains(bundle.immediateGoods, good)) bundle.immediateGoods.push_back(good);
  }
  const std::vector<DefinedCollectablesPack> packs = other.definedCollectablesPacks;  // may be its own
  bundle.definedCollectablesPacks.insert(bundle.definedCollectablesPacks.end(), packs.begin(), packs.end());
  return bundle;
}

PurchaseType GetPurchaseType(const Bundle& bundle) {
  Assert::IsFalse(bundle.productId.empty(), [&] { return "no product for the bundle " + bundle.id; });
  const auto product = ConfigOrNone().GetProductById(bundle.productId);
  // One that nobody sells must not be had for free.
  if (!product || !product->price.storeId.empty()) return PurchaseType::IAP;
  return product->price.goldMultiplier > 0 ? PurchaseType::InGameCurrency : PurchaseType::Free;
}

GoodList PromisedGoods(const Bundle& bundle) {
  GoodList shown;
  const auto add = [&](const GoodKind& kind, int amount) {
    if (amount > 0) shown.emplace_back(kind, amount);
  };
  for (const auto& [good, amount] : bundle.goods) add(good, amount);
  for (const auto& [pack, amount] : bundle.cardPacks) add(pack, amount);
  for (const auto& [wheel, count] : bundle.spins) {
    if (LuckyWheels::IsActive(wheel)) add(LuckyWheels::AssetOf(wheel), count);
  }
  return shown;
}

GoodList ShownGoods(const Bundle& bundle) {
  GoodList shown = PromisedGoods(bundle);
  if (!CanGrantStickerPacks())
    std::erase_if(shown, [](const auto& good) { return std::holds_alternative<PackKind>(good.first); });
  return shown;
}

GoodList DiamondsFirst(GoodList goods) {
  std::ranges::stable_sort(goods, {}, [](const auto& entry) {
    const auto* good = std::get_if<GoodTypes>(&entry.first);
    if (!good) return std::numeric_limits<int>::max();
    return *good == GoodTypes::Diamond ? -1 : static_cast<int>(*good);
  });
  return goods;
}

int GetTotalGoods(const Bundle& bundle, double goldFactor) {
  const auto isShown = [](const auto& good) { return good.first != GoodTypes::Gold && good.second >= 1; };
  const auto spins =
      std::ranges::count_if(bundle.spins, [](const auto& s) { return LuckyWheels::IsActive(s.first); });
  return (GetGoldValue(bundle, goldFactor) > 0) + (HasPacks(bundle) && CanGrantStickerPacks()) +
         static_cast<int>(spins + std::ranges::count_if(bundle.goods, isShown));
}

bool HasPacksOnly(const Bundle& bundle) {
  return HasPacks(bundle) &&
         std::ranges::all_of(bundle.goods, [](const auto& good) { return good.second == 0; });
}

bool HasInvalidCardPackItem(const Bundle& bundle) { return HasPacks(bundle) && !CanGrantStickerPacks(); }

bool IsEmpty(const Bundle& bundle) {
  return bundle.id.empty() && bundle.productId.empty() && bundle.clubBundleId.empty() &&
         !bundle.minGoldMultiplier && !bundle.maxGoldMultiplier && !bundle.minGoldBonus &&
         !bundle.maxGoldBonus && bundle.goods.empty() && bundle.cardPacks.empty() &&
         bundle.immediateGoods.empty() && bundle.definedCollectablesPacks.empty() && bundle.spins.empty();
}

FocusedItem GetBigFocusedItem(const Bundle& bundle) {
  return FindFocusedItem(bundle, bundle.mainFocusItem, {});
}
FocusedItem GetMediumFocusedItem(const Bundle& bundle, const GoodKind& except) {
  return FindFocusedItem(bundle, bundle.mediumItem, except);
}

Decimal CalculateOldPrice(const Bundle& bundle, double goldFactor, bool precise, bool inDollars) {
  return CalculateOldPrice(GetTotalAmount(bundle, goldFactor), precise, inDollars);
}

Decimal CalculateOldPrice(int amountInGold, bool precise, bool inDollars) {
  const auto base = ConfigOrNone().GetBaseProduct();
  const double goldPerDollar = ConfigOrNone().GetAdjustedDollarValue();
  Assert::IsTrue(ConfigOrNone().GetAdjustedGoldByMultiplier(1) > 0, "gold");
  Assert::IsTrue(goldPerDollar > 0, "pricePerCurrency");
  Decimal amount = Decimal(amountInGold) / Decimal::FromDouble(goldPerDollar);
  if (!inDollars && base) amount = amount * LocalizedPrice(*base) / PriceOfTier(base->price.tier);
  return precise ? amount : (amount * 2).Ceiling() / 2 - Decimal::FromMillionths(10'000);
}

Decimal LocalizedPrice(const SolitaireProduct& product) {
  const IStorePrices* prices = Service<IStorePrices>::Get();
  const StoreProduct* sold = prices ? prices->GetProductMeta(product.id, true) : nullptr;
  return sold ? sold->Price : PriceOfTier(product.price.tier);
}

std::string GetUSDPriceString(const SolitaireProduct& product) {
  return "$" + PriceOfTier(product.price.tier).ToString();
}

}  // namespace Quorvel
