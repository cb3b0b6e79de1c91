#pragma once

#include "engine/animation/Animator.h"
#include "engine/render/SortingGroup.h"
#include "engine/template/Template.h"
#include "view/ChildCardView.h"
#include "view/children/FaceParts.h"

namespace Quorvel::View {

struct ClearCardViewContent : ChildCardViewContent {
  SpriteRef frontSprite;
};

// A magic wand. In its play it leaves the card, flies from one card to the next and makes each vanish: the
// caller moves this view. The first card is hit 58 frames after ShowWand, others 37 after KillNextCard.
class ClearCardView : public ChildCardView<ClearCardViewContent> {
  COMPONENT_BODY(ClearCardView)
 public:
  void SetAlpha(float alpha) override { SetAlphas({clearCardRenderer_}, alpha); }
  void ChangeRenderMode(CardViewRenderMode renderMode) override {
    SetShown({clearCardRenderer_, wandShadowRenderer_}, renderMode == CardViewRenderMode::Front);
  }
  void UpdateContent(const ClearCardViewContent& content) override {
    TakeSprite(clearCardRenderer_, content.frontSprite);
  }

  void ShowWand(bool isShort);  // short: there is nothing to hit
  void KillNextCard();
  void HideWand();
  // An effect over the other card, still inactive. Its last child takes the card in; the caller owns it.
  SceneObject* DissolveCard(const SceneObject& otherCard) const;
  Routine CardDisappear(float duration);  // what is left of the card without its wand

 private:
  void Fire(const std::string& trigger);

  SpriteRendererRef clearCardRenderer_, wandShadowRenderer_;
  Handle<Animator> wandAnimator_;
  TemplateRef cardDissolveBlueprint_;
  Handle<SortingGroup> sortingGroup_;
  SpriteRef disappearWandSprite_;
};

}  // namespace Quorvel::View
