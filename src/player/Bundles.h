#pragma once

#include <optional>

#include "base/Decimal.h"
#include "core/types/Bundle.h"
#include "core/types/GoodKind.h"
#include "core/types/SolitaireProduct.h"

// What bundles are worth and what they show, by the current configuration. A gold factor from 0 to 1 chooses
// within the bundle's range of gold.
namespace Quorvel {

int AmountOf(const Bundle& bundle, GoodTypes good);
int GetGoldValue(const Bundle& bundle, double goldFactor);
double GetGoldMultiplier(const Bundle& bundle, double goldFactor);
int GetItemsAmount(const Bundle& bundle);  // what its goods cost in gold, without the gold itself
int GetTotalAmount(const Bundle& bundle, double goldFactor);

// The copy to grant and to show: its gold is an amount and stays the same.
Bundle UpdatedGoldCopy(const Bundle& bundle, double goldFactor);
// Without the choices for packs and focus items, which only hold for the bundle they were made for.
Bundle CopyOf(const Bundle& other);
Bundle& Add(Bundle& bundle, const Bundle& other);

enum class PurchaseType { IAP, InGameCurrency, Free };
PurchaseType GetPurchaseType(const Bundle& bundle);

// What there is to show of a copy to grant: its goods, the packs that the player can get, and the spins of
// wheels that run.
GoodList ShownGoods(const Bundle& bundle);
// The same with packs for which the player has to wait.
GoodList PromisedGoods(const Bundle& bundle);
// In the order of popups: diamonds, the other goods by their kind, the rest as it is given.
GoodList DiamondsFirst(GoodList goods);
// How good the stickers of a pack are, as it is written on it.
constexpr int StarsOf(CollectablesModel::CardPack::Kind pack) { return static_cast<int>(pack) + 1; }

int GetTotalGoods(const Bundle& bundle, double goldFactor);  // how many kinds of things to show
inline bool HasAnyGoods(const Bundle& bundle, double goldFactor) {
  return GetTotalGoods(bundle, goldFactor) > 0;
}
bool HasPacksOnly(const Bundle& bundle);
bool HasInvalidCardPackItem(const Bundle& bundle);  // packs, while the player can't get any
bool IsEmpty(const Bundle& bundle);

// What an offer shows large, and how many of it.
struct FocusedItem {
  GoodKind Item;
  int Count = 0;
};
FocusedItem GetBigFocusedItem(const Bundle& bundle);
// The second one. A pack or wheel of the kind that is shown already is passed over.
FocusedItem GetMediumFocusedItem(const Bundle& bundle, const GoodKind& except = {});

// The crossed-out price: what the contents cost one by one. In the player's currency unless inDollars;
// rounded to a price as shops have them unless precise.
Decimal CalculateOldPrice(const Bundle& bundle, double goldFactor, bool precise = false,
                          bool inDollars = false);
Decimal CalculateOldPrice(int amountInGold, bool precise = false, bool inDollars = false);
inline Decimal DollarValueOf(const Bundle& bundle) { return CalculateOldPrice(bundle, 0, true, true); }

// In the player's currency; the price in dollars while the store hasn't told.
Decimal LocalizedPrice(const SolitaireProduct& product);
std::string GetUSDPriceString(const SolitaireProduct& product);

// Writes another price in the format in which the store writes this one.
namespace CurrencyStringFormatter {
std::string AsFormattedPriceLike(Decimal oldPrice, Decimal price, const std::string& localizedPrice);
void Forget();  // the format that was found
}  // namespace CurrencyStringFormatter

}  // namespace Quorvel
