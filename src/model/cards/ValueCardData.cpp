#include "model/cards/ValueCardData.h"

#include <stdexcept>

#include "base/Types.h"
#include "model/cards/Card.h"

namespace Quorvel {

ENUM(Suit, Club, Diamond, Heart, Spade)
ENUM(Number, N2, N3, N4, N5, N6, N7, N8, N9, N10, J, Q, K, A)
ENUM(CardColor, Red, Black)
ENUM(StockSpecials, None, WildCard)
RECORD(ValueCardDataFilter, SuitFilter, NumberFilter, ColorFilter, IsRandomColorFilter)
RECORD(FixedCardValues, StockSpecial, Color, Suit, Number)

CardColor ValueCardDataSuitExtensions::ToColor(Suit suit) {
  if (suit < Suit::Club || suit > Suit::Spade) throw std::out_of_range("suit");
  return ValueCardData(suit, Number::N2).CardColor();
}

bool ValueCardDataFilter::Check(const ValueCardData& value) const {
  return (!SuitFilter || *SuitFilter == value.CardSuit) &&
         (!NumberFilter || *NumberFilter == value.CardNumber) &&
         (!ColorFilter || *ColorFilter == value.CardColor());
}
bool ValueCardDataFilter::Check(const ValueCard& card) const { return Check(card.CurrentValueData()); }

bool ValueCardDataFilter::Check(const ValueCardDataFilter& other) const {
  const auto agree = [](const auto& a, const auto& b) { return !a || !b || *a == *b; };
  return agree(SuitFilter, other.SuitFilter) && agree(NumberFilter, other.NumberFilter) &&
         agree(ColorFilter, other.ColorFilter);
}

std::optional<CardColor> ValueCardDataFilter::GetCardColor() const {
  if (ColorFilter) return ColorFilter;
  if (SuitFilter) return ValueCardDataSuitExtensions::ToColor(*SuitFilter);
  return std::nullopt;
}

bool ValueCardDataFilter::CheckColor(const ValueCardDataFilter& wildCard) const {
  const auto own = GetCardColor();
  return own && own == wildCard.GetCardColor();
}
bool ValueCardDataFilter::CheckSuit(const ValueCardDataFilter& wildCard) const {
  return SuitFilter && SuitFilter == wildCard.SuitFilter;
}

FixedCardValues::FixedCardValues(const std::optional<ValueCardData>& value,
                                 std::optional<StockSpecials> stockSpecial)
    : StockSpecial(stockSpecial) {
  if (!value) return;
  Color = value->CardColor();
  Suit = value->CardSuit;
  Number = value->CardNumber;
}

std::optional<ValueCardData> FixedCardValues::AsValueCardData() const {
  return Suit && Number ? std::optional(ValueCardData(*Suit, *Number)) : std::nullopt;
}
std::optional<CardColor> FixedCardValues::GetSuitColor() const {
  return Suit ? std::optional(ValueCardDataSuitExtensions::ToColor(*Suit)) : std::nullopt;
}

}  // namespace Quorvel
