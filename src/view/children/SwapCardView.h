#pragma once

#include "base/Routine.h"
#include "model/cards/ValueCardData.h"
#include "view/ChildCardView.h"
#include "view/children/FaceParts.h"

namespace Quorvel::View {

struct SwapCardViewContent : ChildCardViewContent {
  SpriteRef frontSprite, suitSprite1, number1, suitSprite2, number2;
  std::array<ValueCardData, 2> values;
  bool useFirstSide = true;  // the first value counts, the second one is covered
  bool suitOnly = false;
};

// The face of a card with two values, the second one upside down. A half turn brings it up.
class SwapCardView : public ChildCardView<SwapCardViewContent> {
  COMPONENT_BODY(SwapCardView)
 public:
  void SetAlpha(float alpha) override;
  void ChangeRenderMode(CardViewRenderMode renderMode) override;
  bool IsFace() const override { return true; }
  void UpdateContent(const SwapCardViewContent& content) override;

  // The value that counts, as far as it is shown.
  const ValueCardData& Value() const { return values_[useFirstSide_ ? 0 : 1]; }
  // The card's shadow turns along. A second run turns back.
  Routine SwapRotation(Handle<SceneObject> shadow);

 private:
  SpriteRendererRef frontRenderer_, suitRenderer1_, number1_, suitRenderer2_, number2_, swapCover1_,
      swapCover2_;
  std::array<ValueCardData, 2> values_;
  bool useFirstSide_ = true;
};

}  // namespace Quorvel::View
