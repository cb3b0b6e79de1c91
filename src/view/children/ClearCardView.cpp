#include "view/children/ClearCardView.h"

#include "core/Assert.h"
#include "view/EffectsRoot.h"

namespace Quorvel::View {

COMPONENT(ClearCardView, ChildCardView<>,
          FIELDS(clearCardRenderer_, wandShadowRenderer_, wandAnimator_, cardDissolveBlueprint_,
                 sortingGroup_, disappearWandSprite_))

namespace {
const std::string topLayerName = "Top";
}

void ClearCardView::Fire(const std::string& trigger) {
  if (wandAnimator_) wandAnimator_->SetTrigger(trigger);
}

void ClearCardView::ShowWand(bool isShort) {
  if (sortingGroup_) sortingGroup_->SetSortingLayer(topLayerName);
  Fire(isShort ? "ShowShort" : "Show");
}

void ClearCardView::KillNextCard() { Fire("KillNext"); }
void ClearCardView::HideWand() { Fire("Hide"); }

SceneObject* ClearCardView::DissolveCard(const SceneObject& otherCard) const {
  Assert::IsNotNull(cardDissolveBlueprint_, "cardDissolveBlueprint");
  if (!cardDissolveBlueprint_) return nullptr;
  SceneObject& effect = cardDissolveBlueprint_->Instantiate(&EffectsRoot(GetEngine()));
  effect.SetPosition(otherCard.Position());
  effect.SetRotation(glm::identity<glm::quat>());
  return &effect;
}

Routine ClearCardView::CardDisappear(float duration) {
  if (clearCardRenderer_) {
    clearCardRenderer_->SetSortingLayer(topLayerName);
    clearCardRenderer_->SetSprite(disappearWandSprite_);
  }
  return ShrinkAway(Object(), clearCardRenderer_, duration);
}

}  // namespace Quorvel::View
