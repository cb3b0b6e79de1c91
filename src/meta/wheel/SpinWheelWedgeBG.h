#pragma once

#include "engine/animation/Animator.h"
#include "engine/text/Label.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UiImage.h"
#include "meta/wheel/LuckyWheel.h"
#include "presentation/goods/GoodAssetProvider.h"

namespace Quorvel {

struct Bundle;
class LuckyWheelAddressable;

// A wedge of the wheel: what it brings, on a ground that the skin paints, and the light in which it wins.
class SpinWheelWedgeBG : public Component {
  COMPONENT_BODY(SpinWheelWedgeBG)
 public:
  static constexpr float NormalRewardHighlightAlpha = 0.8f;
  static constexpr const char *SWRewardDispearTrigger = "SWRewardDispear",
                              *SWRewardFlyTrigger = "SWRewardFly";

  // One without a skin keeps its pictures.
  void SetWedge(LuckyWheel::WedgeType wedgeType, const Bundle& bundle, const LuckyWheelAddressable* skin);
  void SetWedge(const SpriteRef& ground) { background_->SetSprite(ground); }
  void SetWidth(float factor);  // of the ground: the pictures show an eighth of a wheel

  // Clips may call these, too.
  void SetWhiteWedge() { background_->SetAlpha(1); }
  void FadeOutReward() { animator_->Play(SWRewardDispearTrigger); }
  void ShowHighlight(bool withRays);  // in front of its neighbours
  void FlyAwayReward();               // above everything

  bool IsGold() const { return goodType_ == GoodKind(GoodTypes::Gold); }
  bool IsJackpot() const { return jackpotText_->Object().ActiveSelf(); }  // a white one with gold
  const GoodKind& GoodType() const { return goodType_; }
  int Amount() const { return amount_; }
  const SpriteRef& Picture() const { return rewardImage_->GetSprite(); }
  const SpriteRef& Ground() const { return background_->GetSprite(); }

 protected:
  void OnEnabled() override;

 private:
  SpriteRef PictureOf(const Bundle& bundle) const;

  Handle<Canvas> rewardCanvas_;
  Handle<CanvasGroup> highlight_;
  Handle<SceneObject> rays_;
  Handle<UiImage> background_, glow_, rewardImage_, raysBack_, wedgeJackpot_;
  Handle<Label> rewardText_, jackpotText_;
  Handle<Animator> animator_;
  std::shared_ptr<const GoodAssetProvider> goodAssetProvider_;

  GoodKind goodType_ = GoodTypes::Gold;  // the first of its bundle
  int amount_ = 0;
};

}  // namespace Quorvel
