#include "view/children/ClearCardView.h"

#include "commands/ColorTweens.h"
#include "commands/TransformTweens.h"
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
  const Handle<SceneObject> self = Object();
  const SpriteRendererRef face = clearCardRenderer_;
  if (!face || !face->Object().Parent()) co_return;
  const Handle<SceneObject> body = face->Object().Parent();
  DetachEffect(*body);
  face->SetSortingLayer(topLayerName);
  face->SetSprite(disappearWandSprite_);
  co_yield Commands::Parallel(Commands::ScaleTo(body, 0, duration, Ease::InBack(0.2)),
                              Commands::AlphaTo(face, 0, duration, Ease::InBack(0.2)));
  if (self && body) body->SetParent(self.Get());
}

}  // namespace Quorvel::View
