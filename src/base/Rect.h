#pragma once

#include <glm/glm.hpp>

namespace Quorvel {

// A rectangle by its lower left corner and size.
struct Rect {
  float X = 0, Y = 0, Width = 0, Height = 0;
  friend bool operator==(const Rect&, const Rect&) = default;

  float Right() const { return X + Width; }
  float Top() const { return Y + Height; }
  glm::vec2 Center() const { return {X + Width / 2, Y + Height / 2}; }
  // The lower and left edges belong to it.
  bool Contains(const glm::vec2& point) const {
    return point.x >= X && point.x < Right() && point.y >= Y && point.y < Top();
  }
  bool Overlaps(const Rect& other) const {
    return other.Right() > X && other.X < Right() && other.Top() > Y && other.Y < Top();
  }
};

}  // namespace Quorvel
