#pragma once

#include <glm/glm.hpp>

#include "base/Handle.h"

namespace Quorvel {

class Camera;
class SceneObject;

enum class PointerEventType { Down, Up, Click, Enter, Exit, PotentialDrag, BeginDrag, Drag, EndDrag, Wheel };

// What the pointer did. Pixels count from the window's top left. Code that calls a handler itself passes an
// empty one.
struct PointerEvent {
  glm::vec2 Position{0};
  glm::vec2 Delta{0};  // since the last event
  glm::vec2 PressPosition{0};
  glm::vec2 Wheel{0};           // turns, right and up
  Handle<SceneObject> Pressed;  // whose handler took the press; none while nothing is held
  Handle<SceneObject> Dragged;
  Handle<SceneObject> Hit;  // what lies under the pointer
  Handle<Camera> Through;   // sees what was hit, or was pressed
  bool IsDragging = false;

  // Where a pixel meets the object's plane, in its own coordinates; none when it is seen from the edge.
  std::optional<glm::vec2> PointOn(const SceneObject& object, const glm::vec2& pixel) const;
  std::optional<glm::vec2> PointOn(const SceneObject& object) const { return PointOn(object, Position); }
};

// Components that want an event implement its handler. An event goes to the topmost thing under the pointer
// and from there to the nearest object at or above it with a handler for that event; on objects without a
// UiRect, which are no part of a canvas, it stays with the object itself. All handlers there are called.
//
//   Down, Up     the press and its end, wherever the pointer is then
//   Click        up over the same object, which a finger may miss by a little, and nothing else was dragged
//   Enter, Exit  for every object at or above the one under the pointer
//   Drag         potential at the press, begin after the threshold, then drag, then end
class PointerDownHandler {
 public:
  virtual ~PointerDownHandler() = default;
  virtual void OnPointerDown(const PointerEvent& event) = 0;
};
class PointerUpHandler {
 public:
  virtual ~PointerUpHandler() = default;
  virtual void OnPointerUp(const PointerEvent& event) = 0;
};
class PointerClickHandler {
 public:
  virtual ~PointerClickHandler() = default;
  virtual void OnPointerClick(const PointerEvent& event) = 0;
};
class PointerEnterHandler {
 public:
  virtual ~PointerEnterHandler() = default;
  virtual void OnPointerEnter(const PointerEvent& event) = 0;
};
class PointerExitHandler {
 public:
  virtual ~PointerExitHandler() = default;
  virtual void OnPointerExit(const PointerEvent& event) = 0;
};
class PotentialDragHandler {
 public:
  virtual ~PotentialDragHandler() = default;
  virtual void OnPotentialDrag(const PointerEvent& event) = 0;
};
class BeginDragHandler {
 public:
  virtual ~BeginDragHandler() = default;
  virtual void OnBeginDrag(const PointerEvent& event) = 0;
};
class DragHandler {  // needed for any of the drag events
 public:
  virtual ~DragHandler() = default;
  virtual void OnDrag(const PointerEvent& event) = 0;
};
class EndDragHandler {
 public:
  virtual ~EndDragHandler() = default;
  virtual void OnEndDrag(const PointerEvent& event) = 0;
};
class WheelHandler {
 public:
  virtual ~WheelHandler() = default;
  virtual void OnWheel(const PointerEvent& event) = 0;
};

}  // namespace Quorvel
