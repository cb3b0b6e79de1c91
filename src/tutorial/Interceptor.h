#pragma once

#include "engine/input/PointerRelay.h"
#include "engine/ui/UiImage.h"
#include "tutorial/Animatable.h"
#include "view/Highlightable.h"

namespace Quorvel::Tutorial {

// The rectangle of an object in the world: that of a UI element, or the tap area of a card.
struct WorldBox {
  glm::vec3 Middle{0};
  glm::vec2 Size{0};
  float Turn = 0;  // degrees about z

  static std::optional<WorldBox> Of(const SceneObject& object);
  float Reach() const;  // from its middle up to the highest corner
};

// Lies over something that a lesson lets the player tap, wherever that moves, and passes the tap on. An arrow
// beside it sways.
class Interceptor : public Animatable {
  COMPONENT_BODY(Interceptor)
 public:
  // What can be tapped: a PointerRelay, a button, a toggle or a card. Others are refused with an exception.
  void Follow(Component& target, std::function<void()> onTap);
  // Only shows its arrow there.
  void PointAt(View::Highlightable& target);
  void ShowArrow(bool isShown);
  void MoveToCardBottom();      // the arrow, which points up then
  void SetState(bool enabled);  // whether it takes taps

  Component* Target() const { return target_.Get(); }
  bool HasTarget() const { return target_ && target_->Object().IsActive(); }
  View::Highlightable* Pointed() const { return pointed_.Get(); }
  glm::vec2 RoomForArrow() const;  // below and above the target, in units
  void Tap();                      // what a finger does

 protected:
  void OnFrame() override;
  Routine AnimateInRoutine() override;
  Routine AnimateOutRoutine() override;

 private:
  void Place();
  void PlaceArrow(const WorldBox& box);

  Handle<SceneObject> pointerAnchor_;  // the arrow
  Handle<UiImage> interceptionText_;   // takes the taps
  Handle<PointerRelay> eventTrigger_;

  Handle<Component> target_;
  Handle<View::Highlightable> pointed_;
  bool isBelow_ = false;
};

}  // namespace Quorvel::Tutorial
