#pragma once

#include <array>

#include "meta/wheel/LuckyWheel.h"

namespace Quorvel {

// Knuth's subtractive generator. The same seed gives the same numbers on every device: a wheel's next prize
// is settled before it turns.
class SubtractiveRandom {
 public:
  explicit SubtractiveRandom(std::int32_t seed);
  double NextDouble();  // from 0 to below 1

 private:
  static constexpr std::int32_t most = 2147483647;
  std::array<std::int32_t, 56> numbers_{};
  int next_ = 0, other_ = 21;
};

struct SpinDraw {
  int WinIndex = 0;
  int JackpotIndex = 0;    // the first white wedge
  float TargetAngle = 0;   // of the wheel, when the pointer stands in the middle of the wedge
  double RandomValue = 0;  // from 0 to below 100
  std::string Record;      // how the chances lay, for reports

  // Whatever no wedge covers falls to the first one, as do the borders.
  static SpinDraw Of(const std::vector<LuckyWheel::Reward>& rewards, std::int32_t seed);
  static int IndexOf(const std::vector<LuckyWheel::Reward>& rewards, double randomValue);
};

}  // namespace Quorvel
