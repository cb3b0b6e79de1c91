/*
 * Puts a reward's picture and amount on its widgets and keeps the amounts, so that Amount can
 * answer later, the indicator's before the gold's.
 */
#include "meta/rewards/ShortRewardUI.h"

#include "core/extension/Extensions.h"

namespace Quorvel {

COMPONENT(ShortRewardUI, Component, FIELDS(amountIndicator_, rewardSprite_, goldText_))

void ShortRewardUI::SetIndicatorAmount(int amount) {
  indicatorAmount_ = amount;
  amountIndicator_->SetAmount(amount);
  amountIndicator_->ForceUpdateText();
}

void ShortRewardUI::SetGoldAmount(int amount) {
  goldAmount_ = amount;
  goldText_->SetText(Extension::AsGoldString(amount));
  goldText_->SetEnabled(true);
}

void ShortRewardUI::SetRewardSprite(const SpriteRef& sprite, float scale) {
  rewardSprite_->SetSprite(sprite);
  rewardSprite_->SetNativeSize();
  SceneObject& image = rewardSprite_->Object();
  // The factor multiplies the scale that the picture already has instead of replacing it.
  image.SetLocalScale(image.LocalScale() * scale);
}

}  // namespace Quorvel
