/*
 * Evaluates logistic curves, alone, from a threshold on, or as a blend of the two whose keys lie
 * around a given key.
 */
#include "meta/ads/GrowthCurves.h"

#include "base/Types.h"
#include "model/dealing/Mathd.h"

namespace Quorvel {

using Growth = DoubleComparableConstrainedLogisticGrowthFunction;

RECORD(LogisticGrowthFunction, a, s, k)
RECORD_OF(ConstrainedLogisticGrowthFunction, LogisticGrowthFunction, constraintValue, defaultValue)
RECORD_OF(DoubleComparableConstrainedLogisticGrowthFunction, ConstrainedLogisticGrowthFunction,
          comparableValue)

double LogisticGrowthFunction::Evaluate(double t, double t0) const {
  // At t0 the exponential is 1 and the result is a: with a = 1 and s = 4, 4 / (1 + 3) = 1. With a
  // positive s * k it vanishes later, which leaves s.
  return a * s / (a + (s - a) * std::exp(-((t - t0) * (s * k))));
}

double ConstrainedLogisticGrowthFunction::Evaluate(double t, double t0) const {
  return constraintValue > t ? defaultValue : LogisticGrowthFunction::Evaluate(t, t0);
}

double Growth::EvaluateMultiple(std::span<const Growth> functions, double t, double defaultValue,
                                double key) {
  if (functions.empty()) return defaultValue;
  // Stands in for a missing side. Its a is 0, so from t = 0 on it gives 0, and defaultValue only
  // for a negative t.
  Growth nothing;
  nothing.defaultValue = defaultValue;
  const Growth *lower = nullptr, *upper = nullptr;
  for (const Growth& curve : functions) {
    const double own = curve.comparableValue;
    // Finds the nearest key on each side, in any order of the curves: of 0.2, 0.6 and 0.9, key 0.3
    // takes 0.2 and 0.6. A key that matches exactly is found on both sides.
    if (own <= key && (!lower || own >= lower->comparableValue)) lower = &curve;
    if (own >= key && (!upper || own < upper->comparableValue)) upper = &curve;
  }
  const auto pointOf = [&](const Growth* found) {
    const Growth& curve = found ? *found : nothing;
    return DoubleTuple(curve.Evaluate(t, curve.constraintValue), curve.comparableValue);
  };
  const double value = Mathd::Lerp(std::array{pointOf(lower), pointOf(upper)}, key);
  // Catches a blend without a usable result, such as 0 / 0 from a curve whose a and s are both 0.
  return std::isnan(value) ? defaultValue : value;
}

}  // namespace Quorvel
