/*
 * Works out the two eases that take more than one formula, elastic and bouncing; both lead from 0
 * to 1.
 */
#include "base/EaseIn.h"

namespace Quorvel {

double EaseIn::Elastic(double t, double amplitude, double period) {
  if (t == 0 || t == 1) return t;
  constexpr double round = 2 * std::numbers::pi;
  const double a = std::max(amplitude, 1.0);
  // Shifts the wave so that its sine is 1 / a at t = 1, which makes the result end at 1.
  const double s = amplitude < 1 ? period / 4 : period / round * std::asin(1 / a);
  return a * std::pow(2, 10 * (t - 1)) * std::sin((t - 1 - s) * -round / period);
}

// Four parabolas, each lower than the one before, seen from their end.
double EaseIn::Bounce(double t) {
  constexpr double part = 2.75;
  const double u = 1 - t;
  // Peaks at 1 - bottom: 1, 0.25, 0.0625 and 0.015625. 7.5625 is 2.75 squared, so neighbours meet
  // at 0.
  const auto parabola = [u](double center, double bottom) {
    return 1 - 7.5625 * (u - center / part) * (u - center / part) - bottom;
  };
  if (u < 1 / part) return parabola(0, 0);
  if (u < 2 / part) return parabola(1.5, 0.75);
  if (u < 2.5 / part) return parabola(2.25, 0.9375);
  return parabola(2.625, 0.984375);
}

}  // namespace Quorvel
