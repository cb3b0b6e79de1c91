#pragma once

#include <glm/vec2.hpp>

#include "model/definitions/CardDefinitions.h"

namespace Quorvel {

// The room that a card takes on the board, for editors that say when cards lie too close.
struct CardSizeDetails {
  using Polygon = std::vector<glm::vec2>;  // convex, its corners in order

  // Half sizes, in board units.
  static constexpr float outerRectWidth = 0.173f, outerRectHeight = 0.2646f, innerRectWidth = 0.157f,
                         innerRectHeight = 0.2696f;

  explicit CardSizeDetails(const CardDefinition::ViewData& view);

  Polygon outerPoints, innerPoints;

  static bool ArePolygonsIntersecting(const Polygon& currentCard, const Polygon& otherCard);  // or touching
};

}  // namespace Quorvel
