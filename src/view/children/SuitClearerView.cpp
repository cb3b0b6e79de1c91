#include "view/children/SuitClearerView.h"

#include "commands/ColorTweens.h"
#include "commands/Commands.h"
#include "commands/TransformTweens.h"
#include "core/Assert.h"
#include "view/EffectsRoot.h"

namespace Quorvel::View {

COMPONENT(SuitClearerView, ChildCardView<>,
          FIELDS(suitClearerRenderer_, suitClearerShowDiamondsBlueprint_, suitClearerShowHeartsBlueprint_,
                 suitClearerShowClubsBlueprint_, suitClearerShowSpadesBlueprint_,
                 suitClearerShootDiamondsBlueprint_, suitClearerShootHeartsBlueprint_,
                 suitClearerShootClubsBlueprint_, suitClearerShootSpadesBlueprint_))

namespace {

SceneObject* Place(const TemplateRef& blueprint, const glm::vec3& position) {
  if (!blueprint) return nullptr;
  SceneObject& effect = blueprint->Instantiate(&EffectsRoot(Engine::Current()));
  effect.SetPosition(position);
  effect.SetRotation(glm::identity<glm::quat>());
  return &effect;
}

}  // namespace

void SuitClearerView::OnWake() {
  blueprints_ = {{Suit::Club, {suitClearerShowClubsBlueprint_, suitClearerShootClubsBlueprint_}},
                 {Suit::Diamond, {suitClearerShowDiamondsBlueprint_, suitClearerShootDiamondsBlueprint_}},
                 {Suit::Heart, {suitClearerShowHeartsBlueprint_, suitClearerShootHeartsBlueprint_}},
                 {Suit::Spade, {suitClearerShowSpadesBlueprint_, suitClearerShootSpadesBlueprint_}}};
  for (const auto& [suit, pair] : blueprints_) {
    Assert::IsNotNull(pair.first, "show effect");
    Assert::IsNotNull(pair.second, "shoot effect");
  }
}

void SuitClearerView::SetAlpha(float alpha) { SetAlphas({suitClearerRenderer_}, alpha); }

void SuitClearerView::ChangeRenderMode(CardViewRenderMode renderMode) {
  SetShown({suitClearerRenderer_}, renderMode == CardViewRenderMode::Front);
}

void SuitClearerView::UpdateContent(const SuitClearerViewContent& content) {
  TakeSprite(suitClearerRenderer_, content.frontSprite);
}

SceneObject* SuitClearerView::ShowCard(const glm::vec3& position, Suit suit) const {
  return Place(blueprints_.at(suit).first, position);
}

SceneObject* SuitClearerView::ShootCard(const SceneObject& otherCard, Suit suit) const {
  return Place(blueprints_.at(suit).second, otherCard.Position());
}

Routine SuitClearerView::CardDisappear(float duration) {
  const Handle<SceneObject> self = Object();
  if (!suitClearerRenderer_ || !suitClearerRenderer_->Object().Parent()) co_return;
  const Handle<SceneObject> face = suitClearerRenderer_->Object().Parent();
  DetachEffect(*face);
  co_yield Commands::Parallel(Commands::ScaleTo(face, 0, duration, Ease::InBack(0.2)),
                              Commands::AlphaTo(suitClearerRenderer_, 0, duration, Ease::InBack(0.2)));
  if (self && face) face->SetParent(self.Get());
}

}  // namespace Quorvel::View
