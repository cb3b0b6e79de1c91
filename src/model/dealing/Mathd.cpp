/*
 * Builds easing curves as function objects and reads values from tables of points sorted by t. The
 * out curves are the in curves mirrored, so one power function serves both.
 */
#include "model/dealing/Mathd.h"

#include <cmath>
#include <limits>

namespace Quorvel::Mathd {

const DoubleTransformDelegate& Linear() {
  static const DoubleTransformDelegate linear = [](double t) { return t; };
  return linear;
}
DoubleTransformDelegate InPolynomial(double power) {
  return [power](double t) { return std::pow(t, power); };
}
DoubleTransformDelegate OutEase(DoubleTransformDelegate inEase) {
  // Turns the curve half round its centre: with power 2, t = 0.25 gives 1 - 0.75 * 0.75 = 0.4375.
  return [inEase = std::move(inEase)](double t) { return 1 - inEase(1 - t); };
}
DoubleTransformDelegate OutPolynomial(double power) { return OutEase(InPolynomial(power)); }
DoubleTransformDelegate InCubic() { return InPolynomial(3); }
DoubleTransformDelegate OutCubic() { return OutPolynomial(3); }

double Lerp(const DoubleTuple& from, const DoubleTuple& middle, const DoubleTuple& to, double t) {
  if (t < middle.t) return Lerp(from.value, middle.value, (t - from.t) / (middle.t - from.t));
  if (t > middle.t) return Lerp(middle.value, to.value, (t - middle.t) / (to.t - middle.t));
  return middle.value;
}

double Lerp(std::span<const DoubleTuple> points, double t) {
  if (points.empty()) return std::numeric_limits<double>::quiet_NaN();
  if (t < points.front().t) return points.front().value;
  for (std::size_t i = 1; i < points.size(); ++i) {
    const DoubleTuple &from = points[i - 1], &to = points[i];
    // The checks before have put t at or past from.t, so to.t is greater here and points that
    // share a t cause no division by zero.
    if (t < to.t) return Lerp(from.value, to.value, (t - from.t) / (to.t - from.t));
  }
  return points.back().value;
}

double InBetween(std::span<const DoubleTuple> points, double t) {
  if (points.empty()) return std::numeric_limits<double>::quiet_NaN();
  double value = points.front().value;
  for (const DoubleTuple& point : points) {
    // Negated so that a t that is no number stops at once and gives the first value.
    if (!(point.t <= t)) break;
    value = point.value;
  }
  return value;
}

}  // namespace Quorvel::Mathd
