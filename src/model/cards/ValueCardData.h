#pragma once

#include <cstdint>
#include <functional>
#include <optional>

// The value vocabulary of every card. Two numbers match when they are neighbours on the circle
// 2, 3, ... 10, J, Q, K, A, 2.
namespace Quorvel {

class ValueCard;

enum class Suit { Club, Diamond, Heart, Spade };
enum class Number { N2, N3, N4, N5, N6, N7, N8, N9, N10, J, Q, K, A };
enum class CardColor { Red, Black };

namespace ValueCardDataNumberExtensions {
constexpr bool Matches(Number number, Number other) {
  const int distance = static_cast<int>(number) - static_cast<int>(other);
  return distance == 1 || distance == -1 || distance == 12 || distance == -12;
}
// Steps from 0 to 13; others wrap around too.
constexpr Number Increase(Number number, int step) {
  return static_cast<Number>(((static_cast<int>(number) + step) % 13 + 13) % 13);
}
constexpr Number Decrease(Number number, int step) { return Increase(number, -(step % 13)); }
}  // namespace ValueCardDataNumberExtensions

namespace ValueCardDataSuitExtensions {
CardColor ToColor(Suit suit);  // throws std::out_of_range for a value that is no suit
constexpr Suit Increase(Suit suit, int step) {
  return static_cast<Suit>(((static_cast<int>(suit) + step) % 4 + 4) % 4);
}
constexpr Suit Decrease(Suit suit, int step) { return Increase(suit, -(step % 4)); }
}  // namespace ValueCardDataSuitExtensions

struct ValueCardData {
  using Suit = ::Quorvel::Suit;
  using Number = ::Quorvel::Number;
  using Color = ::Quorvel::CardColor;

  Suit CardSuit = Suit::Club;
  Number CardNumber = Number::N2;

  constexpr ValueCardData() = default;
  constexpr ValueCardData(Suit suit, Number number) : CardSuit(suit), CardNumber(number) {}
  constexpr Color CardColor() const {
    return CardSuit == Suit::Diamond || CardSuit == Suit::Heart ? Color::Red : Color::Black;
  }
  constexpr bool HasSameValuesAs(const ValueCardData& other) const { return *this == other; }
  constexpr int Index() const {  // 0 to 51, suit by suit
    return static_cast<int>(CardSuit) * 13 + static_cast<int>(CardNumber);
  }
  friend constexpr bool operator==(const ValueCardData&, const ValueCardData&) = default;
};

// Which values are accepted. A part that is not set accepts anything.
struct ValueCardDataFilter {
  std::optional<Suit> SuitFilter;
  std::optional<Number> NumberFilter;
  std::optional<CardColor> ColorFilter;
  bool IsRandomColorFilter = false;  // the lock sets the colour once the step before this one is done

  ValueCardDataFilter() = default;
  explicit ValueCardDataFilter(std::optional<Suit> suit, std::optional<Number> number = {},
                               std::optional<CardColor> color = {})
      : SuitFilter(suit), NumberFilter(number), ColorFilter(color) {}

  bool Check(const ValueCardData& value) const;
  bool Check(const ValueCard& card) const;  // by its current value
  // Only parts that both filters set are compared.
  bool Check(const ValueCardDataFilter& other) const;
  std::optional<CardColor> GetCardColor() const;  // of the colour filter, else of the suit filter
  // Both filters must know a colour, or a suit, and it must be the same.
  bool CheckColor(const ValueCardDataFilter& wildCard) const;
  bool CheckSuit(const ValueCardDataFilter& wildCard) const;
  friend bool operator==(const ValueCardDataFilter&, const ValueCardDataFilter&) = default;
};

enum class StockSpecials { None, WildCard };

// What a level prescribes for a card; what is absent is dealt.
struct FixedCardValues {
  std::optional<StockSpecials> StockSpecial;
  std::optional<CardColor> Color;
  std::optional<::Quorvel::Suit> Suit;
  std::optional<::Quorvel::Number> Number;

  FixedCardValues() = default;
  explicit FixedCardValues(const std::optional<ValueCardData>& value,
                           std::optional<StockSpecials> stockSpecial = {});

  std::optional<ValueCardData> AsValueCardData() const;
  std::optional<CardColor> GetSuitColor() const;
  bool IsCompletelyRandom() const { return !Color && !Suit && !Number; }  // whatever StockSpecial says
  friend bool operator==(const FixedCardValues&, const FixedCardValues&) = default;
};

}  // namespace Quorvel

template <>
struct std::hash<Quorvel::ValueCardData> {
  std::size_t operator()(const Quorvel::ValueCardData& value) const {
    return static_cast<std::size_t>(value.Index());
  }
};
