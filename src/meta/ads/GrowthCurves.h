#pragma once

#include <span>

namespace Quorvel {

// A value that grows from a towards s, the faster the larger k.
struct LogisticGrowthFunction {
  double a = 0, s = 1, k = 0;

  double Evaluate(double t, double t0 = 0) const;  // a at t0
};

// The same from a certain t on; before it the default.
struct ConstrainedLogisticGrowthFunction : LogisticGrowthFunction {
  double constraintValue = 0, defaultValue = 0;

  double Evaluate(double t, double t0 = 0) const;
};

// One of several, made for a certain key.
struct DoubleComparableConstrainedLogisticGrowthFunction : ConstrainedLogisticGrowthFunction {
  double comparableValue = 0;

  // Between the two curves whose keys enclose the key; each starts at its own constraint. Where there is none
  // on one side, the value there is 0, at key 0: so above the last key it falls to 0.
  static double EvaluateMultiple(std::span<const DoubleComparableConstrainedLogisticGrowthFunction> functions,
                                 double t, double defaultValue, double key);
};

}  // namespace Quorvel
