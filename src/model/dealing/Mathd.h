#pragma once

#include <functional>
#include <span>
#include <utility>

namespace Quorvel {

using DoubleDelegate = std::function<double()>;
using DoubleTransformDelegate = std::function<double(double)>;

// A value that holds at the place t. Tables of them are sorted by t.
struct DoubleTuple {
  double value = 0;
  double t = 0;
  DoubleTuple() = default;
  DoubleTuple(double value, double t) : value(value), t(t) {}
  DoubleTuple(std::pair<double, double> pair) : value(pair.first), t(pair.second) {}
  operator std::pair<double, double>() const { return {value, t}; }
};

namespace Float64Extension {
// Something that is no number stays so.
constexpr double Clamp(double d, double min, double max) { return d < min ? min : d > max ? max : d; }
constexpr double Clamp01(double d) { return Clamp(d, 0, 1); }
}  // namespace Float64Extension

// Easing and interpolation in double precision.
namespace Mathd {

const DoubleTransformDelegate& Linear();
DoubleTransformDelegate InPolynomial(double power);
DoubleTransformDelegate OutEase(DoubleTransformDelegate inEase);
DoubleTransformDelegate OutPolynomial(double power);
DoubleTransformDelegate InCubic();
DoubleTransformDelegate OutCubic();

constexpr double LerpUnclamped(double from, double to, double t) { return from + (to - from) * t; }
constexpr double Lerp(double from, double to, double t) {
  return LerpUnclamped(from, to, Float64Extension::Clamp01(t));
}
double Lerp(const DoubleTuple& from, const DoubleTuple& middle, const DoubleTuple& to, double t);
// Straight lines between the points, level outside them. No number for an empty table.
double Lerp(std::span<const DoubleTuple> points, double t);
// The value of the last point that t has reached, or of the first one. No number for an empty table.
double InBetween(std::span<const DoubleTuple> points, double t);

}  // namespace Mathd
}  // namespace Quorvel
