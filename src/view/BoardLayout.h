#pragma once

#include "view/CardContainer.h"

namespace Quorvel::View {

// Where the cards of the board lie. BoardView builds on it and plays the records.
class BoardLayout : public CardContainer<Result::BoardResult> {
  COMPONENT_BODY(BoardLayout)
 public:
  // The player has skipped the show of win-streak boosters at the start of this level.
  inline static bool SkipStreakRewardsAnimation = false;

  CardView* CreateCard(const Card& cardData, std::optional<int> cardIndex = {}) override;
  glm::vec3 GetViewDataPosition(const CardDefinition::ViewData& viewData) const;
  glm::vec3 GetOffset() const override { return glm::vec3(0); }
  glm::vec3 GetOffset(int) const override { return glm::vec3(0); }

 protected:
  glm::vec3 scaleFactor_{1};  // from level coordinates to the board's local units
};

}  // namespace Quorvel::View
