#pragma once

#include <vector>

#include "base/Color.h"

namespace Quorvel {

// A curve through keys. Between two keys it is a cubic with the given slopes; before the first and behind the
// last key it stays level. In documents a list of keys, [time, value] or [time, value, slopeIn, slopeOut];
// without slopes a key is smooth. "step" as third item holds the value until the next key.
struct CurveKey {
  float Time = 0, Value = 0, SlopeIn = 0, SlopeOut = 0;
  bool Step = false;
};
class Curve {
 public:
  Curve() = default;
  explicit Curve(std::vector<CurveKey> keys);
  static Curve Constant(float value) { return Curve({{0, value}}); }
  static Curve Line(float fromTime, float from, float toTime, float to);
  void Add(const CurveKey& key);     // keeps the order of time
  float Evaluate(float time) const;  // 0 for a curve without keys
  const std::vector<CurveKey>& Keys() const { return keys_; }

 private:
  std::vector<CurveKey> keys_;
};

// Colours over 0 to 1. In documents a list of [place, colour].
struct GradientKey {
  float Place = 0;
  Color Value;
};
class Gradient {
 public:
  Gradient() = default;
  explicit Gradient(std::vector<GradientKey> keys) : keys_(std::move(keys)) {}
  Color Evaluate(float place) const;  // white without keys
  const std::vector<GradientKey>& Keys() const { return keys_; }

 private:
  std::vector<GradientKey> keys_;
};

template <>
struct ValueTraits<Curve> {
  static ValueType Describe();
};
template <>
struct ValueTraits<Gradient> {
  static ValueType Describe();
};

}  // namespace Quorvel
