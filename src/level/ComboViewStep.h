#pragma once

#include "engine/ui/UiImage.h"
#include "model/cards/Card.h"
#include "model/Combo.h"

namespace Quorvel {

// One step of the combo meter: a lantern that a played card lights in its colour.
class ComboViewStep : public Component {
  COMPONENT_BODY(ComboViewStep)
 public:
  // Restored colours don't flash.
  void SetColor(ComboColor color, bool fromReverse);
  // The light leaves the lantern and melts into a place in the world.
  CommandDelegate MeltInto(const glm::vec3& place);
  // The light hops; in a row one after the other, by their places in it.
  CommandDelegate ShowComboJump(int index);

 protected:
  void OnDisabled() override;

 private:
  void GoOut();

  Handle<SceneObject> overlayImage_;  // the light; it rests in the middle
  Handle<UiImage> chip_;
  Handle<SceneObject> flash_;
  SpriteRef redSprite_, blackSprite_, wildSprite_;
  ComboColor currentColor_ = ComboColor::Unassigned;
  RoutineHandle motion_;
};

}  // namespace Quorvel
