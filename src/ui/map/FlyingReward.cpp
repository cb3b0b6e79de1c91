#include "ui/map/FlyingReward.h"

namespace Quorvel {

COMPONENT(FlyingReward, Component, FIELDS(animator_, picture_, amount_, gold_))

void FlyingReward::SetPicture(SpriteRef sprite) {
  picture_->SetSprite(std::move(sprite));
  picture_->SetNativeSize();
}

void FlyingReward::SetAmount(int amount) { amount_->SetAmount(amount); }

}  // namespace Quorvel
