#pragma once

#include <cmath>
#include <numbers>

// The ways from 0 to 1 that set off slowly. Those that end slowly, or do both, are made by mirroring them.
namespace Quorvel::EaseIn {

inline double Sin(double t) { return 1 - std::cos(t * std::numbers::pi / 2); }
inline double Expo(double t) { return t == 0 ? 0 : std::pow(2, 10 * (t - 1)); }
inline double Circ(double t) { return 1 - std::sqrt(std::max(0.0, 1 - t * t)); }
// Pulls back before it goes.
inline double Back(double t, double amplitude) {
  return t * t * t - std::sin(std::numbers::pi * t) * amplitude * t;
}
double Elastic(double t, double amplitude = 1, double period = 0.3);
double Bounce(double t);

}  // namespace Quorvel::EaseIn
