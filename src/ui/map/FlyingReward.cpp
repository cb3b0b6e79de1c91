#include "ui/map/FlyingReward.h"

namespace Quorvel {

COMPONENT(FlyingReward, Component, FIELDS(animator_, picture_, amount_, gold_))

void FlyingReward::SetPicture(SpriteRef sprite) {
  picture_->SetSprite(std::move(sprite));
  picture_->SetNativeSize();
  constexpr float largest = 132;
  UiRect& rect = *UiRect::Of(picture_->Object());
  const glm::vec2 size = rect.Size() * std::min(1.0f, largest / std::max(rect.Size().x, rect.Size().y));
  for (const int axis : {0, 1}) rect.SetSize(axis, size[axis]);
}

void FlyingReward::SetAmount(int amount) { amount_->SetAmount(amount); }

}  // namespace Quorvel
