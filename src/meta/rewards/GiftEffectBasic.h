#pragma once

#include "commands/Commands.h"
#include "meta/rewards/GiftEffect.h"
#include "presentation/goods/GoodItem.h"

namespace Quorvel {

struct GiftShowOptions {
  CommandFactory beginGiftJump;  // played before each gift appears
  glm::vec2 offset{0};
  std::map<GoodKind, int> customSort;  // without an entry gold comes first, the others as they are given
};
struct GiftCollectOptions {
  Handle<SceneObject> transitionTo;  // the gifts hang there while they leave
  OnGiftImpact onImpactAction;
  std::function<Handle<SceneObject>(const GoodKind&)> customTarget;  // in place of the top bar
  bool areGoodsHeld = false;
};

// The gifts of one reward: they come one after the other, lie side by side, and leave one after the other
// when the player collects them. Popups make a fresh one for each reward and destroy it afterwards.
class GiftEffectBasic : public Component {
  COMPONENT_BODY(GiftEffectBasic)
 public:
  CommandDelegate PlayShow(const View::GiftEffectAnimValues& timings, const GoodList& gifts,
                           const PositionProvider& places, const GiftShowOptions& options = {});
  CommandDelegate PlayCollect(const View::GiftEffectAnimValues& timings, GiftCollectOptions options = {});
  CommandDelegate PlayCollect(GiftEffect& gift, OnGiftImpact onImpactAction = {},
                              Handle<SceneObject> customTarget = {}, bool areGoodsHeld = false);
  // Both, with the pause that collecting needs.
  CommandDelegate Play(const View::GiftEffectAnimValues& timings, const GoodList& gifts,
                       const PositionProvider& places, CommandFactory beginGiftJump = {},
                       Handle<SceneObject> rewardTransitionTo = {});

  GiftEffect* CreateGiftEffect(const GoodKind& good, int amount, SceneObject* parent, bool active = true);
  GiftEffect* GetGoldGiftItem() const { return GetGiftItem(GoodTypes::Gold); }
  GiftEffect* GetGiftItem(const GoodKind& gift) const;
  bool Any() const { return !giftItems_.empty(); }
  bool HasFinished() const;  // collected, and no gift moves any more

 private:
  bool HaveLanded() const;

  TemplateRef giftTemplate_;
  std::shared_ptr<const GoodAssetProvider> goodAssetProvider_;
  std::shared_ptr<const View::AnimationValuesProvider> animProvider_;
  std::vector<Handle<GiftEffect>> giftItems_;
  bool finishedAnimFlow_ = false;
};

}  // namespace Quorvel
