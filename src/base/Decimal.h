#pragma once

#include <compare>
#include <cstdint>
#include <string>

namespace Quorvel {

// An amount of money, exact to a millionth: 19.99 stays 19.99. Up to nine million millions; beyond that it
// stays at the end of the range. Quotients are cut after the sixth digit.
class Decimal {
 public:
  constexpr Decimal() = default;
  constexpr Decimal(int whole) : millionths_(whole * one) {}
  static constexpr Decimal FromMillionths(std::int64_t millionths) {
    Decimal value;
    value.millionths_ = millionths;
    return value;
  }
  static Decimal FromDouble(double value);  // rounded to the nearest

  constexpr std::int64_t Millionths() const { return millionths_; }
  std::int64_t Whole() const { return millionths_ / one; }  // cut towards zero
  Decimal Ceiling() const;                                  // up to the next whole number
  double ToDouble() const { return static_cast<double>(millionths_) / one; }
  std::string ToString() const;  // "19.5": the same in every language, without needless zeros

  friend Decimal operator+(Decimal a, Decimal b) { return Fit(Wide{a.millionths_} + b.millionths_); }
  friend Decimal operator-(Decimal a, Decimal b) { return Fit(Wide{a.millionths_} - b.millionths_); }
  friend Decimal operator*(Decimal a, Decimal b) { return Fit(Wide{a.millionths_} * b.millionths_ / one); }
  friend Decimal operator/(Decimal a, Decimal b);  // 0 for a division by 0
  friend constexpr auto operator<=>(Decimal, Decimal) = default;

 private:
  using Wide = __int128;
  static constexpr std::int64_t one = 1'000'000;
  static Decimal Fit(Wide millionths);

  std::int64_t millionths_ = 0;
};

// A price point of the stores: one cent below so many dollars.
constexpr Decimal PriceOfTier(int tier) {
  return Decimal::FromMillionths(tier * std::int64_t{1'000'000} - 10'000);
}

}  // namespace Quorvel
