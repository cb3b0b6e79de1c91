#pragma once

#include "meta/rewards/bundles/GenericBundleItem.h"

namespace Quorvel {

// A key that a step of a ladder wants before the next one opens: golden when it is there.
class LadderOfferKey : public Component {
  COMPONENT_BODY(LadderOfferKey)
 public:
  bool IsFilled() const { return isFilled_; }
  void SetIsFilled(bool isFilled);

 private:
  SpriteRef fullSprite_, emptySprite_;
  Handle<UiImage> keyImage_;
  bool isFilled_ = false;
};

// The key among the things of a bundle. It flies into the row of keys, not into the top bar.
class GenericBundleKeyItem : public GenericBundleItem {
  COMPONENT_BODY(GenericBundleKeyItem)
 public:
  void Setup(std::function<LadderOfferKey*()> getCustomTarget);

 private:
  CommandDelegate MoveToTopBar(ShortRewardTransition& reward) override;

  std::function<LadderOfferKey*()> getCustomTarget_;  // none when all are there
};

}  // namespace Quorvel
