#include "view/BoardLayout.h"

namespace Quorvel::View {

COMPONENT(BoardLayout, CardContainerCore, FIELDS(scaleFactor_))

CardView* BoardLayout::CreateCard(const Card& cardData, std::optional<int> cardIndex) {
  CardView* view = CardContainerCore::CreateCard(cardData, cardIndex);
  if (!view) return nullptr;
  const auto angle = static_cast<float>(cardData.View.Rotation);
  view->InitPositionAndRotation(GetViewDataPosition(cardData.CurrentView()) + GetOffset(),
                                {0, 0, cardData.IsFrontSideAlways ? -angle : angle});
  return view;
}

glm::vec3 BoardLayout::GetViewDataPosition(const CardDefinition::ViewData& viewData) const {
  const glm::vec3 anchor = anchor_ ? anchor_->LocalPosition() : glm::vec3(0);
  return {scaleFactor_.x * static_cast<float>(viewData.PosX) + anchor.x,
          scaleFactor_.y * static_cast<float>(viewData.PosY) + anchor.y,
          static_cast<float>(viewData.DrawingOrder) * -0.01f};
}

}  // namespace Quorvel::View
