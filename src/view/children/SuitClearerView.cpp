/*
 * Places the show and shoot effects of a suit in the world and shrinks the card's own picture
 * away. OnWake gathers the separately bound templates into a map by suit, from which ShowCard and
 * ShootCard pick. Both therefore need OnWake to have run: on the empty map, at() throws.
 */
#include "view/children/SuitClearerView.h"

#include "core/Assert.h"
#include "view/EffectsRoot.h"

namespace Quorvel::View {

COMPONENT(SuitClearerView, ChildCardView<>,
          FIELDS(suitClearerRenderer_, suitClearerShowDiamondsBlueprint_, suitClearerShowHeartsBlueprint_,
                 suitClearerShowClubsBlueprint_, suitClearerShowSpadesBlueprint_,
                 suitClearerShootDiamondsBlueprint_, suitClearerShootHeartsBlueprint_,
                 suitClearerShootClubsBlueprint_, suitClearerShootSpadesBlueprint_))

namespace {

// Position and rotation are set after the effect has its parent, so they override whatever the
// template or the effects root would give it.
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
  // The map has an entry for a suit even when its template is not bound, so the lookup succeeds
  // and Place returns null. These checks report such a gap on waking.
  for (const auto& [suit, pair] : blueprints_) {
    Assert::IsNotNull(pair.first, "show effect");
    Assert::IsNotNull(pair.second, "shoot effect");
  }
}

void SuitClearerView::UpdateContent(const SuitClearerViewContent& content) {
  TakeSprite(suitClearerRenderer_, content.frontSprite);
}

SceneObject* SuitClearerView::ShowCard(const glm::vec3& position, Suit suit) const {
  return Place(blueprints_.at(suit).first, position);
}

SceneObject* SuitClearerView::ShootCard(const SceneObject& otherCard, Suit suit) const {
  // Only the other card's position is used; its rotation does not carry over to the effect.
  return Place(blueprints_.at(suit).second, otherCard.Position());
}

Routine SuitClearerView::CardDisappear(float duration) {
  return ShrinkAway(Object(), suitClearerRenderer_, duration);
}

}  // namespace Quorvel::View
