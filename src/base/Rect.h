#pragma once

#include "base/Vectors.h"

namespace Quorvel {

// A rectangle by its lower left corner and size; x points right, y up. In documents [x, y, width, height].
struct Rect {
  float X = 0, Y = 0, Width = 0, Height = 0;
  friend bool operator==(const Rect&, const Rect&) = default;

  static Rect Around(const glm::vec2& center, const glm::vec2& size) {
    return {center.x - size.x / 2, center.y - size.y / 2, size.x, size.y};
  }
  float Right() const { return X + Width; }
  float Top() const { return Y + Height; }
  glm::vec2 Min() const { return {X, Y}; }
  glm::vec2 Max() const { return {X + Width, Y + Height}; }
  glm::vec2 Size() const { return {Width, Height}; }
  glm::vec2 Center() const { return {X + Width / 2, Y + Height / 2}; }
  // The lower and left edges belong to it.
  bool Contains(const glm::vec2& point) const {
    return point.x >= X && point.x < Right() && point.y >= Y && point.y < Top();
  }
  // Those that only touch do not overlap. With allowInverse, negative sizes are made positive first.
  bool Overlaps(const Rect& other, bool allowInverse = false) const {
    if (allowInverse) return Upright().Overlaps(other.Upright());
    return other.X < X + Width && X < other.X + other.Width && other.Y < Y + Height &&
           Y < other.Y + other.Height;
  }
  Rect Upright() const {
    return {Width < 0 ? X + Width : X, Height < 0 ? Y + Height : Y, std::abs(Width), std::abs(Height)};
  }
};

template <>
struct ValueTraits<Rect> {
  static ValueType Describe() { return DescribeVector(typeid(Rect), 4); }
};

}  // namespace Quorvel
