/*
 * Does the parts of the money arithmetic that need care at the limits: results are formed in 128
 * bits or as a double, and clamped before they become 64-bit millionths.
 */
#include "base/Decimal.h"

#include <cmath>
#include <limits>

namespace Quorvel {

Decimal Decimal::Fit(Wide millionths) {
  constexpr Wide least = std::numeric_limits<std::int64_t>::min(),
                 most = std::numeric_limits<std::int64_t>::max();
  return FromMillionths(static_cast<std::int64_t>(std::clamp(millionths, least, most)));
}

Decimal Decimal::FromDouble(double value) {
  const double millionths = std::round(value * one);
  if (std::isnan(millionths)) return {};
  // The largest 64-bit integer would round up to 2^63 as a double, which no longer fits; this
  // stays just below.
  constexpr double most = 9e18;
  return FromMillionths(static_cast<std::int64_t>(std::clamp(millionths, -most, most)));
}

Decimal Decimal::Ceiling() const {
  const std::int64_t whole = Whole();
  // Whole cuts towards zero, so 1.2 goes from 1 to 2, while -1.5 is already at -1.
  return Fit(Wide{whole + (millionths_ > whole * one)} * one);
}

std::string Decimal::ToString() const {
  const std::int64_t rest = std::abs(millionths_ % one);
  // -0.5 has the whole part 0, which carries no sign.
  std::string text = fmt::format("{}{}", millionths_ < 0 && Whole() == 0 ? "-" : "", Whole());
  if (rest == 0) return text;
  text += fmt::format(".{:06}", rest);
  return text.substr(0, text.find_last_not_of('0') + 1);
}

Decimal operator/(Decimal a, Decimal b) {
  if (b.millionths_ == 0) return {};
  return Decimal::Fit(Decimal::Wide{a.millionths_} * Decimal::one / b.millionths_);
}

}  // namespace Quorvel
