/*
 * Works out the outer and inner rectangle of a card on the board, turned and moved as its view
 * data says, and tests whether two such shapes overlap. The constructor builds both outlines
 * through Corners, and ArePolygonsIntersecting compares the outlines of two cards.
 */
#include "debug/editor/CardSizeDetails.h"

#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

namespace Quorvel {
namespace {

using Polygon = CardSizeDetails::Polygon;

// Width and height are half sizes, measured from the card's centre. At a rotation of 90 the corner
// (0.173, 0.2646) turns to (-0.2646, 0.173) before the position is added.
Polygon Corners(const CardDefinition::ViewData& view, float width, float height) {
  const float turn = glm::radians(static_cast<float>(view.Rotation)), cos = std::cos(turn),
              sin = std::sin(turn);
  Polygon corners;
  for (const glm::vec2& to :
       {glm::vec2(-width, height), {width, height}, {width, -height}, {-width, -height}}) {
    corners.push_back(glm::vec2(view.PosX, view.PosY) +
                      glm::vec2(to.x * cos - to.y * sin, to.x * sin + to.y * cos));
  }
  return corners;
}

std::pair<float, float> Shadow(const Polygon& polygon, const glm::vec2& axis) {
  float low = std::numeric_limits<float>::max(), high = -low;
  for (const glm::vec2& point : polygon) {
    const float at = glm::dot(point, axis);
    low = std::min(low, at);
    high = std::max(high, at);
  }
  return {low, high};
}

}  // namespace

CardSizeDetails::CardSizeDetails(const CardDefinition::ViewData& view)
    : outerPoints(Corners(view, outerRectWidth, outerRectHeight)),
      innerPoints(Corners(view, innerRectWidth, innerRectHeight)) {}

// Two convex shapes are apart when the shadows that they throw along one of their edges are.
bool CardSizeDetails::ArePolygonsIntersecting(const Polygon& currentCard, const Polygon& otherCard) {
  for (const Polygon* polygon : {&currentCard, &otherCard}) {
    for (std::size_t i = 0; i < polygon->size(); ++i) {
      // The remainder joins the last corner to the first, so the closing edge is tested too.
      const glm::vec2 edge = (*polygon)[(i + 1) % polygon->size()] - (*polygon)[i];
      // At right angles to the edge. It needn't have length 1, since both shadows are stretched
      // alike.
      const glm::vec2 axis(edge.y, -edge.x);
      const auto [low, high] = Shadow(currentCard, axis);
      const auto [otherLow, otherHigh] = Shadow(otherCard, axis);
      // One gap is enough to prove them apart. Equal bounds are no gap, so touching shapes count
      // as intersecting.
      if (otherLow > high || otherHigh < low) return false;
    }
  }
  return true;
}

}  // namespace Quorvel
