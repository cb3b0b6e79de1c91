#pragma once

#include "engine/animation/Animator.h"
#include "view/CardViewParts.h"
#include "view/ChildCardView.h"
#include "view/children/FaceParts.h"

namespace Quorvel::View {

struct RopeCardViewContent : ChildCardViewContent {
  bool viewEnabled = false;  // the card is still tied
  SpriteRef backRopeSprite, frontRopeSprite;
  int ropeLevel = 0;  // plays that it still needs, which is the number of ropes
};

// The ropes around a card that opens after some plays.
class RopeCardView : public ChildCardView<RopeCardViewContent>, public IDimmable {
  COMPONENT_BODY(RopeCardView)
 public:
  void SetAlpha(float alpha) override;
  void ChangeRenderMode(CardViewRenderMode renderMode) override;
  void UpdateContent(const RopeCardViewContent& content) override;
  void SetDimming(float alpha) override;

  void TriggerRopeEffect();

  int CurrentRopeLevel = 0;

 private:
  void Refresh();
  SpriteRendererRef backRopeRenderer_, frontRopeRenderer_;
  Handle<Animator> ropeEffectAnimator_;
  bool viewEnabled_ = false;
  CardViewRenderMode renderMode_ = CardViewRenderMode::Back;
};

}  // namespace Quorvel::View
