#pragma once

#include "core/types/CardPack.h"
#include "engine/animation/Animator.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UiControl.h"
#include "ui/widgets/Indicator.h"

namespace Quorvel {

struct CollectablesSetting;

// A sticker, or the empty place that waits for it. Its pictures belong to the album that it is shown from,
// which need not be the current one.
class CollectableCard : public Component {
  COMPONENT_BODY(CollectableCard)
 public:
  static constexpr const char *FlipAnimTrigger = "Flip", *FlipNewAnimTrigger = "FlipNew";
  static constexpr const char *FxEpicTrigger = "Epic", *FxLegendaryTrigger = "Legendary";  // of the shine

  void SetCard(const CollectablesSetting& album, int set, int card, int count, bool isNew);
  void ClearCard(CollectablesModel::Rarity rarity);
  bool IsHeld() const { return isHeld_; }
  UiButton& ExamineButton() const { return *examineButton_; }

  void ShowBack();
  void ShowFront();  // the clips call it half way
  void FlipCard(bool isNew);
  bool IsCurrentAnimationFinished() const;
  void SetTransparent(float alpha) { group_->SetAlpha(alpha); }

 protected:
  void OnWake() override;

 private:
  void Load(const std::string& address, const Handle<UiImage>& image);

  Handle<UiImage> noCard_, mainImage_, frame_, cardBack_;
  std::vector<SpriteRef> emptyCardTiers_;  // by rarity
  Handle<SceneObject> newIndicatorGO_, front_;
  Handle<Indicator> counter_;
  Handle<Animator> cardAnimator_, shine_;
  Handle<CanvasGroup> group_;
  Handle<UiButton> examineButton_;
  CollectablesModel::Rarity rarity_{};
  bool isHeld_ = false, isNew_ = false;
  int dressing_ = 0;  // pictures of an earlier one may come late
};

}  // namespace Quorvel
