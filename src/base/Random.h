#pragma once

#include <cstdint>
#include <limits>

namespace Quorvel {

// A small fast generator. The same seed gives the same numbers on every platform, which the standard
// distributions do not promise.
class Random {
 public:
  using result_type = std::uint64_t;
  Random();  // with a seed that nobody can foresee
  explicit Random(std::uint64_t seed) : state_(seed) {}

  std::uint64_t operator()() {
    std::uint64_t z = (state_ += 0x9E3779B97F4A7C15u);
    z = (z ^ (z >> 30)) * 0xBF58476D1CE4E5B9u;
    z = (z ^ (z >> 27)) * 0x94D049BB133111EBu;
    return z ^ (z >> 31);
  }
  static constexpr std::uint64_t min() { return 0; }
  static constexpr std::uint64_t max() { return std::numeric_limits<std::uint64_t>::max(); }

  // From low up to but without high; low when the range is empty.
  int Next(int low, int high) {
    if (high <= low) return low;
    const auto range = static_cast<std::uint64_t>(static_cast<std::int64_t>(high) - low);
    return static_cast<int>(low + static_cast<std::int64_t>((((*this)() >> 32) * range) >> 32));
  }
  int Next(int high) { return Next(0, high); }
  double NextDouble() { return static_cast<double>((*this)() >> 11) * 0x1p-53; }  // 0 to below 1
  float Range(float low, float high) {                                            // both ends included
    return low +
           (high - low) * static_cast<float>(static_cast<double>((*this)() >> 11) / 0x1.fffffffffffffp52);
  }

  // The generator that code without one of its own shares, one for each thread.
  static Random& Shared();
  // From here on the shared generator and new unseeded ones of this thread repeat.
  static void Repeat(std::uint64_t seed);

 private:
  std::uint64_t state_;
};

}  // namespace Quorvel
