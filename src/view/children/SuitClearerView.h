#pragma once

#include "base/Routine.h"
#include "engine/template/Template.h"
#include "model/cards/ValueCardData.h"
#include "view/children/FaceParts.h"

namespace Quorvel::View {

struct SuitClearerViewContent : ChildCardViewContent {
  SpriteRef frontSprite;
};

// The face of a card that shoots all open cards of a suit, a colour, or all.
class SuitClearerView : public PictureCardView<SuitClearerViewContent> {
  COMPONENT_BODY(SuitClearerView)
 public:
  // Sent to what ShootCard made, to end it.
  static constexpr const char* Hide = "Hide";

  void UpdateContent(const SuitClearerViewContent& content) override;

  // Both stand upright in the world and belong to the caller. None when the template lacks them.
  SceneObject* ShowCard(const glm::vec3& position, Suit suit) const;
  SceneObject* ShootCard(const SceneObject& otherCard, Suit suit) const;
  Routine CardDisappear(float duration);

 protected:
  void OnWake() override;

 private:
  SpriteRendererRef Picture() const override { return suitClearerRenderer_; }

  SpriteRendererRef suitClearerRenderer_;
  TemplateRef suitClearerShowDiamondsBlueprint_, suitClearerShowHeartsBlueprint_,
      suitClearerShowClubsBlueprint_, suitClearerShowSpadesBlueprint_, suitClearerShootDiamondsBlueprint_,
      suitClearerShootHeartsBlueprint_, suitClearerShootClubsBlueprint_, suitClearerShootSpadesBlueprint_;
  std::map<Suit, std::pair<TemplateRef, TemplateRef>> blueprints_;  // show, shoot
};

}  // namespace Quorvel::View
