#pragma once

#include "base/Event.h"
#include "engine/Engine.h"
#include "engine/input/PointerEvent.h"
#include "engine/platform/InputEvent.h"

namespace Quorvel {

class Camera;
class Drawable;

// Gets typed characters and keys while it has the focus.
class KeyReceiver {
 public:
  virtual ~KeyReceiver() = default;
  virtual void OnText(const std::string& characters) = 0;
  virtual void OnKey(const InputEvent& key) = 0;
  virtual void OnFocusTaken() = 0;  // something else was pressed
};

// Turns what the player does with the window into events for scene objects. What lies on top gets the tap: it
// looks through the last picture from front to back. Canvases, canvas groups and SetEnabled hold taps back.
//
// There is one pointer. Of several fingers it is the newest, so that a thumb may rest on the glass; but one
// that drags something keeps it until it rests, too.
class InputSystem : public EngineSystem {
 public:
  static constexpr Phase RunsIn = Phase::Input;
  explicit InputSystem(Engine& engine) : engine_(engine) {}
  void Step(double deltaTime) override;

  // Kept until the next step.
  void Push(InputEvent event);

  // Off: no pointer event reaches anything. A press that is under way ends without a click. The back key and
  // typed text go on.
  bool Enabled() const { return isEnabled_; }
  void SetEnabled(bool enabled);

  // What is pressed gets no click; a drag may still follow.
  void LetGo();

  // For what a tap brings up below the finger: the second tap of a double tap meant what was there before.
  void ShieldFromDoubleTap(SceneObject& shown) { shielded_ = shown; }

  // How far the pointer moves before a press becomes a drag, in pixels. It's four times as far where a
  // list can't go.
  int DragThreshold() const { return dragThreshold_; }
  void SetDragThreshold(int pixels) { dragThreshold_ = pixels; }

  // The back key asks listeners from the highest priority down (of equal ones the latest first), until one
  // returns true: it has dealt with it.
  using BackListener = std::function<bool()>;
  [[nodiscard]] Subscription ListenToBack(int priority, BackListener listener);
  void PressBack();
  Event<> OnBackHandled;  // a listener has dealt with it

  // Shows the device's keyboard while there is one. `component` is the receiver's own, whose end ends the
  // focus.
  void SetFocus(Component& component, KeyReceiver& receiver);
  void DropFocus(const KeyReceiver& receiver);
  bool HasFocus(const KeyReceiver& receiver) const { return focusOwner_ && focus_ == &receiver; }

  struct Hit {
    Drawable* What = nullptr;
    Camera* Through = nullptr;
    glm::vec3 Point{0};  // in the world
  };
  Hit FindHit(const glm::vec2& pixel);
  Hit FindHitAt(const glm::vec3& place);  // where a place in the world is seen
  const PointerEvent& Pointer() const { return pointer_; }

 private:
  struct BackEntry {
    int Priority;
    BackListener Listener;
    std::shared_ptr<std::atomic<bool>> Alive;
  };
  void Take(const InputEvent& event);
  bool IsFromPointer(const InputEvent& event) const;
  Hit FindHit(const std::function<glm::vec3(const Camera&)>& pointOfRay);
  Hit FindPressed();
  Hit FindTouched();
  void Press();
  void Move();
  void Release(bool isCancel);
  void Hover(SceneObject* object);
  // The nearest object at or above `from` that handles the event.
  SceneObject* FindHandler(SceneObject* from, PointerEventType type) const;
  void Send(SceneObject* to, PointerEventType type);

  Engine& engine_;
  std::vector<InputEvent> queue_;
  PointerEvent pointer_;
  std::vector<Handle<SceneObject>> hovered_;  // from the hit object up
  Handle<SceneObject> clickTarget_;
  Handle<SceneObject> shielded_;  // until the next click
  double sinceClick_ = 0;
  std::optional<std::int64_t> finger_;  // whose press is under way; none: the mouse's
  glm::vec2 draggedTo_{0};              // smaller moves are those of a finger that rests
  double sinceDrag_ = 0;
  std::vector<BackEntry> backEntries_;
  Handle<Component> focusOwner_;
  KeyReceiver* focus_ = nullptr;
  int dragThreshold_ = 20;
  bool isEnabled_ = true;
  bool isDown_ = false;
};

}  // namespace Quorvel
