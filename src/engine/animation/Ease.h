#pragma once

#include <optional>
#include <string_view>

namespace Quorvel {

// A way from 0 to 1, named as in clip files: "Linear", or In, Out or InOut before one of Sin, Quad, Cubic,
// Quart, Quint, Expo, Circ, Back, Elastic, Bounce. "OutBack" swings a little too far and comes back.
class ClipEase {
 public:
  ClipEase() = default;  // Linear
  static std::optional<ClipEase> Find(std::string_view name);
  float operator()(float t) const;

 private:
  enum class End { In, Out, InOut };
  using Way = double (*)(double t, bool isHalf);
  Way way_ = nullptr;
  End end_ = End::In;
};

}  // namespace Quorvel
