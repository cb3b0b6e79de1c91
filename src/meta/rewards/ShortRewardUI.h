#pragma once

#include "engine/ui/UiImage.h"
#include "ui/widgets/Indicator.h"

namespace Quorvel {

// A reward on a canvas: its picture and its amount, as a badge or as gold.
class ShortRewardUI : public Component {
  COMPONENT_BODY(ShortRewardUI)
 public:
  void SetIndicatorAmount(int amount);
  void SetGoldAmount(int amount);
  void SetRewardSprite(const SpriteRef& sprite, float scale = 1);
  Indicator* AmountIndicator() const { return amountIndicator_.Get(); }
  const SpriteRef& Sprite() const { return rewardSprite_->GetSprite(); }
  int Amount() const { return indicatorAmount_.value_or(goldAmount_.value_or(0)); }

 private:
  Handle<Indicator> amountIndicator_;
  Handle<UiImage> rewardSprite_;
  Handle<Label> goldText_;
  std::optional<int> indicatorAmount_, goldAmount_;
};

}  // namespace Quorvel
