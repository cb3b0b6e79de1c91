/*
 * Queued device events become calls to handlers on scene objects. Step empties the queue into
 * Take, which keeps the one pointer_ record up to date and goes on to Press, Move or Release.
 * Those use FindHit for what lies under the pointer, FindHandler for who wants an event, and Send
 * to deliver it. From press to release, clickTarget_, Pressed and Dragged hold who takes part, as
 * handles, because a handler may destroy objects. Text and keys go to the focused receiver, the
 * back key to its listeners.
 */
#include "engine/input/InputSystem.h"

#include "base/Contains.h"
#include "base/Log.h"
#include "engine/input/PointerRelay.h"
#include "engine/input/PressGuard.h"
#include "engine/platform/Device.h"
#include "engine/render/DrawSystem.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ScrollArea.h"

namespace Quorvel {
namespace {

// Calls `visit(component, handler)` for each enabled component of the object that has the handler.
template <class Handler, class F>
bool VisitAs(const Component& component, F&& visit) {
  auto* handler = dynamic_cast<Handler*>(const_cast<Component*>(&component));
  if (handler) visit(*handler);
  return handler != nullptr;
}

// Hands `call` the finished invocation instead of running it, so Send can run it guarded and
// Handles can drop it. The result says whether the component has the interface, not whether the
// handler ran.
template <class F>
bool Visit(const Component& component, PointerEventType type, const PointerEvent& event, F&& call) {
  const auto with = [&]<class Handler>(void (Handler::*method)(const PointerEvent&)) {
    return VisitAs<Handler>(component, [&](Handler& handler) { call([&] { (handler.*method)(event); }); });
  };
  switch (type) {
    case PointerEventType::Down:
      return with(&PointerDownHandler::OnPointerDown);
    case PointerEventType::Up:
      return with(&PointerUpHandler::OnPointerUp);
    case PointerEventType::Click:
      return with(&PointerClickHandler::OnPointerClick);
    case PointerEventType::Enter:
      return with(&PointerEnterHandler::OnPointerEnter);
    case PointerEventType::Exit:
      return with(&PointerExitHandler::OnPointerExit);
    case PointerEventType::PotentialDrag:
      return with(&PotentialDragHandler::OnPotentialDrag);
    case PointerEventType::BeginDrag:
      return with(&BeginDragHandler::OnBeginDrag);
    case PointerEventType::Drag:
      return with(&DragHandler::OnDrag);
    case PointerEventType::EndDrag:
      return with(&EndDragHandler::OnEndDrag);
    case PointerEventType::Wheel:
      return with(&WheelHandler::OnWheel);
  }
  return false;
}

// A relay is asked first: it is a PointerDownHandler by type, so the cast would claim Down without
// an entry for it and miss its other events.
bool Handles(const Component& component, PointerEventType type) {
  if (!component.IsActiveAndEnabled()) return false;
  if (const auto* relay = dynamic_cast<const PointerRelay*>(&component)) return relay->Takes(type);
  return Visit(component, type, {}, [](auto&&) {});
}

bool MayBeTouched(const SceneObject& object) {
  if (!UiRect::Of(object)) return true;
  const Canvas* canvas = Canvas::Above(object);
  return (!canvas || canvas->TakesTaps()) && CanvasGroup::CatchesTaps(object);
}

}  // namespace

std::optional<glm::vec2> PointerEvent::PointOn(const SceneObject& object, const glm::vec2& pixel) const {
  const Camera* camera = Through.Get();
  const auto world = camera ? camera->PointOn(object, pixel) : std::nullopt;
  if (!world) return std::nullopt;
  return glm::vec2(object.InverseTransformPoint(*world));
}

InputSystem::Hit InputSystem::FindHit(const glm::vec2& pixel) {
  return FindHit([&](const Camera& camera) { return camera.ScreenToWorld(pixel); });
}
// The place is the ray's start for every camera, so whatever covers it from that camera's side can
// be hit first.
InputSystem::Hit InputSystem::FindHitAt(const glm::vec3& place) {
  return FindHit([&](const Camera&) { return place; });
}

// Meets a ray with the plane of each drawn item, last drawn first, so the first item that passes
// is the topmost. The ray's direction depends on the camera alone, as in a parallel projection.
InputSystem::Hit InputSystem::FindHit(const std::function<glm::vec3(const Camera&)>& pointOfRay) {
  DrawSystem& draw = engine_.System<DrawSystem>();
  const std::vector<DrawnItem>& order = draw.Order();
  const Camera* camera = nullptr;
  glm::vec3 start(0), way(0);  // of the ray
  for (std::size_t i = order.size(); i-- > 0;) {
    const DrawnItem& item = order[i];
    if (!item.What->TakesTaps() || item.Through->Target()) continue;
    // Worked out again only when the camera differs from that of the item before.
    if (std::exchange(camera, item.Through) != item.Through) {
      start = pointOfRay(*camera);
      way = camera->Object().Rotation() * glm::vec3(0, 0, 1);
    }
    const SceneObject& object = item.What->Object();
    const glm::mat4& world = object.WorldMatrix();
    const glm::vec3 normal = glm::cross(glm::vec3(world[0]), glm::vec3(world[1]));
    const float slope = glm::dot(way, normal);
    // Measured against the normal's length, so scale doesn't matter. An object scaled to nothing
    // has a zero normal and is skipped here too, before the division by slope.
    if (std::abs(slope) <= 1e-4f * glm::length(normal)) continue;  // seen from the edge
    // With start at z = -10, the plane at z = 0 and way and normal both (0, 0, 1), this goes 10 /
    // 1 along the ray and lands on z = 0.
    const glm::vec3 point = start + way * (glm::dot(glm::vec3(world[3]) - start, normal) / slope);
    if (!item.What->IsHit(point) || draw.IsCutOff(item, point) || !MayBeTouched(object)) continue;
    return {item.What, item.Through, point};
  }
  return {};
}

void InputSystem::Push(InputEvent event) {
  // A fast mouse moves many times a frame; only where it ends up counts.
  constexpr auto move = InputEvent::Kind::PointerMove;
  // Compares with the last entry only, so moves are not merged across a press: move, move, down,
  // move becomes move, down, move.
  if (event.What == move && !queue_.empty() && queue_.back().What == move &&
      queue_.back().Finger == event.Finger) {
    queue_.pop_back();
  }
  queue_.push_back(std::move(event));
}

void InputSystem::Step(double deltaTime) {
  sinceClick_ += deltaTime;
  sinceDrag_ += deltaTime;
  // The queue is swapped out first; what a handler pushes meanwhile waits for the next step.
  for (const InputEvent& event : std::exchange(queue_, {})) {
    Guarded("input", [&] { Take(event); });
  }
}

// While finger 1 drags, a press of finger 2 is ignored 0.2 seconds after the last real movement,
// but takes over after 0.6. Moves and lifts of a finger that isn't the pointer are dropped.
bool InputSystem::IsFromPointer(const InputEvent& event) const {
  constexpr double longestRest = 0.5;
  if (event.What == InputEvent::Kind::Wheel || event.Finger == finger_) return true;
  const bool isDragging = pointer_.IsDragging && sinceDrag_ < longestRest;
  return event.What == InputEvent::Kind::PointerDown && !isDragging;
}

void InputSystem::Take(const InputEvent& event) {
  using Kind = InputEvent::Kind;
  // Relies on the pointer kinds standing no later than Wheel in the enum, and the others after it.
  const bool isPointer = event.What <= Kind::Wheel && event.What != Kind::PointerCancel;
  if (isPointer) {
    if (!IsFromPointer(event)) return;
    if (event.What == Kind::PointerDown) Release(true);  // another finger's press, or one whose end was lost
    // Set after the release above, so the old press ends at its own last position and not at the
    // new finger's.
    pointer_.Delta = event.Position - pointer_.Position;
    pointer_.Position = event.Position;
    // The position is followed even while disabled, so the first Delta afterwards is no jump.
    if (!isEnabled_) return;
  }
  switch (event.What) {
    case Kind::PointerDown:
      finger_ = event.Finger;
      return Press();
    case Kind::PointerMove:
      return Move();
    case Kind::PointerUp:
      return Release(false);
    case Kind::PointerCancel:
      return Release(true);
    case Kind::Wheel:
      if (const Hit hit = FindHit(event.Position); hit.What) {
        pointer_.Through = hit.Through;
        pointer_.Wheel = event.Amount;
        Send(FindHandler(&hit.What->Object(), PointerEventType::Wheel), PointerEventType::Wheel);
        pointer_.Wheel = {};
      }
      return;
    case Kind::Text:
      // focus_ is a plain pointer; the owner's handle tells whether it may still be followed.
      if (focusOwner_) focus_->OnText(event.Text);
      return;
    case Kind::Key:
      if (focusOwner_) focus_->OnKey(event);
      return;
    case Kind::Back:
      return PressBack();
  }
}

// A press within 0.3 seconds of a click hits nothing if it lands below the shielded object. It
// isn't passed on to what lies behind.
InputSystem::Hit InputSystem::FindPressed() {
  constexpr double longestDoubleTap = 0.3;
  const Hit hit = FindHit(pointer_.Position);
  const bool isSecondTap = sinceClick_ < longestDoubleTap;
  return isSecondTap && hit.What && shielded_ && hit.What->Object().IsBelow(*shielded_) ? Hit() : hit;
}

// A finger that slips a little still holds its button, as far as one can see: Move and Release agree on it.
// That is 3.5 mm on a phone; in a wide window buttons are as large as its height allows, and so is the way.
InputSystem::Hit InputSystem::FindTouched() {
  const glm::vec2 view = engine_.System<DrawSystem>().ViewSize();
  // A view of 1080 by 1920 gives 64.8, one of 1920 by 1080 gives 36.45. The mouse has no finger
  // and gets no such margin.
  const float slip = 0.06f * std::min(view.x, view.y * 9 / 16);
  if (finger_ && clickTarget_ && glm::distance(pointer_.Position, pointer_.PressPosition) < slip) {
    // Looked up anew, so the margin ends once the button has moved away or something covers it.
    const Hit hit = FindHit(pointer_.PressPosition);
    SceneObject* object = hit.What ? &hit.What->Object() : nullptr;
    if (FindHandler(object, PointerEventType::Click) == clickTarget_.Get()) return hit;
  }
  return FindHit(pointer_.Position);
}

void InputSystem::Press() {
  isDown_ = true;
  const Hit hit = FindPressed();
  SceneObject* object = hit.What ? &hit.What->Object() : nullptr;
  pointer_.Hit = object;
  pointer_.Through = hit.Through;
  pointer_.PressPosition = draggedTo_ = pointer_.Position;
  pointer_.Delta = {};
  Hover(object);
  // The focus is dropped before its receiver is told, so the receiver may ask for it again; the
  // reference is needed because DropFocus clears focus_.
  if (focusOwner_ && (!object || !object->IsBelow(focusOwner_->Object()))) {
    KeyReceiver& old = *focus_;
    DropFocus(old);
    old.OnFocusTaken();
  }
  // Found before the press is handled: a handler may take its object away.
  clickTarget_ = FindHandler(object, PointerEventType::Click);
  // Not cleared by a refusal below, which is what keeps a list draggable from a guarded button.
  pointer_.Dragged = FindHandler(object, PointerEventType::Drag);
  SceneObject* pressed = FindHandler(object, PointerEventType::Down);
  auto* guard = clickTarget_ ? clickTarget_->Get<PressGuard>() : nullptr;
  if (guard && !guard->TakesPress()) {
    guard->OnPressRefused();
    clickTarget_ = pressed = nullptr;
  }
  // Without a Down handler the click target stands in, so it still gets the Up.
  pointer_.Pressed = pressed ? pressed : clickTarget_.Get();
  Send(pressed, PointerEventType::Down);
  Send(pointer_.Dragged.Get(), PointerEventType::PotentialDrag);
}

void InputSystem::Move() {
  const Hit hit = FindTouched();
  SceneObject* object = hit.What ? &hit.What->Object() : nullptr;
  pointer_.Hit = object;
  // During a press the camera stays that of the press, so a drag is measured through one camera
  // throughout.
  if (!isDown_) pointer_.Through = hit.Through;
  Hover(object);
  if (!isDown_ || !pointer_.Dragged) return;
  const auto threshold = static_cast<float>(dragThreshold_);
  if (!pointer_.IsDragging) {
    glm::vec2 way = pointer_.Position - pointer_.PressPosition;
    constexpr float across = 0.25f;  // there a tap may drift, but a swipe is none
    // For a list that goes only up and down, 60 pixels sideways count as 15 and stay below the
    // default threshold of 20; it takes 80.
    if (const auto* list = pointer_.Dragged->Get<ScrollArea>()) way *= glm::max(list->Axes(), across);
    if (glm::length(way) < threshold) return;
    pointer_.IsDragging = true;
    Send(pointer_.Dragged.Get(), PointerEventType::BeginDrag);
    if (pointer_.Pressed != pointer_.Dragged) LetGo();  // the list is dragged, not its button
  }
  // Trembling below the threshold doesn't restart sinceDrag_, so a held finger comes to count as
  // resting. It still sends Drag.
  if (glm::distance(pointer_.Position, draggedTo_) >= threshold) {
    draggedTo_ = pointer_.Position;
    sinceDrag_ = 0;
  }
  Send(pointer_.Dragged.Get(), PointerEventType::Drag);
}

// Clearing Pressed keeps Release from sending a second Up. Dragged stays, so the drag goes on.
void InputSystem::LetGo() {
  Send(pointer_.Pressed.Get(), PointerEventType::Up);
  pointer_.Pressed = nullptr;
  clickTarget_ = nullptr;
}

void InputSystem::Release(bool isCancel) {
  // Makes a second release do nothing, also when a handler called below disables the input.
  if (!std::exchange(isDown_, false)) return;
  const Hit hit = isCancel ? Hit() : FindTouched();
  SceneObject* object = hit.What ? &hit.What->Object() : nullptr;
  pointer_.Hit = object;
  // Decided before Up is sent, whose handler may change the scene. A cancel has no object and so
  // never clicks.
  const Handle<SceneObject> clicked =
      clickTarget_ && FindHandler(object, PointerEventType::Click) == clickTarget_.Get() ? clickTarget_
                                                                                         : nullptr;
  Send(pointer_.Pressed.Get(), PointerEventType::Up);
  // Cleared before Click is sent, so that a shield set by the click's handler lasts.
  if (clicked) {
    sinceClick_ = 0;
    shielded_ = nullptr;
  }
  Send(clicked.Get(), PointerEventType::Click);
  if (pointer_.IsDragging) Send(pointer_.Dragged.Get(), PointerEventType::EndDrag);
  pointer_.IsDragging = false;
  pointer_.Pressed = pointer_.Dragged = clickTarget_ = nullptr;
  Hover(std::exchange(finger_, {}) ? nullptr : object);  // a finger that was lifted is nowhere
}

// Going from a button to a label in the same panel sends Exit to the button and Enter to the
// label; the panel, in both chains, hears nothing.
void InputSystem::Hover(SceneObject* object) {
  if (hovered_.empty() ? !object : hovered_.front() == object) return;
  std::vector<Handle<SceneObject>> now;
  for (SceneObject* at = object; at; at = at->Parent()) now.emplace_back(at);
  // Replaced before any handler runs, so a nested call compares with the new state.
  const std::vector<Handle<SceneObject>> before = std::exchange(hovered_, now);
  for (const Handle<SceneObject>& old : before) {
    if (old && !Contains(now, old)) Send(old.Get(), PointerEventType::Exit);
  }
  for (const Handle<SceneObject>& one : now) {
    if (one && !Contains(before, one)) Send(one.Get(), PointerEventType::Enter);
  }
}

SceneObject* InputSystem::FindHandler(SceneObject* from, PointerEventType type) const {
  const bool isInUi = from && UiRect::Of(*from);
  for (SceneObject* at = from; at; at = isInUi ? at->Parent() : nullptr) {
    for (const auto& component : at->Components()) {
      if (Handles(*component, type)) return at;
    }
  }
  return nullptr;
}

// Works on handles and a copy of the event, since a handler may remove components or change
// pointer_. Each component is checked again just before its turn, as an earlier one may have
// disabled it.
void InputSystem::Send(SceneObject* to, PointerEventType type) {
  if (!to) return;
  std::vector<Handle<Component>> components;
  for (const auto& component : to->Components()) components.emplace_back(component.get());
  const PointerEvent event = pointer_;
  for (const auto& component : components) {
    if (!component || !Handles(*component, type)) continue;
    const auto guarded = [&](auto&& call) { Guarded(component->Class().Name, call); };
    if (auto* relay = dynamic_cast<PointerRelay*>(component.Get())) {
      guarded([&] { relay->Relay(type, event); });
    } else {
      Visit(*component, type, event, guarded);
    }
  }
}

void InputSystem::SetEnabled(bool enabled) {
  if (isEnabled_ == enabled) return;
  isEnabled_ = enabled;
  if (enabled) return;
  Release(true);
  // Needed besides Release, which returns early when nothing is pressed.
  Hover(nullptr);
}

Subscription InputSystem::ListenToBack(int priority, BackListener listener) {
  // Keeps the entries sorted: with 10, 5, 5 in place, another 5 goes in right behind the 10.
  const auto place =
      std::ranges::find_if(backEntries_, [&](const BackEntry& entry) { return entry.Priority <= priority; });
  auto alive = std::make_shared<std::atomic<bool>>(true);
  backEntries_.insert(place, {priority, std::move(listener), alive});
  return Subscription(alive);
}

void InputSystem::PressBack() {
  std::erase_if(backEntries_, [](const BackEntry& entry) { return !*entry.Alive; });
  // A copy, because listeners may add others; the flag is read again for those that ended during
  // the loop.
  for (const BackEntry& entry : std::vector(backEntries_)) {
    if (!*entry.Alive) continue;
    bool isDone = false;
    Guarded("back key", [&] { isDone = entry.Listener(); });
    if (isDone) return OnBackHandled.Raise();
  }
}

void InputSystem::SetFocus(Component& component, KeyReceiver& receiver) {
  if (HasFocus(receiver)) return;
  if (focusOwner_) {
    KeyReceiver& old = *focus_;
    DropFocus(old);
    old.OnFocusTaken();
  }
  focusOwner_ = component;
  focus_ = &receiver;
  engine_.System<Device>().ShowKeyboard(true);
}

// Does nothing for a receiver without the focus, so a late call can't take it from the next one.
void InputSystem::DropFocus(const KeyReceiver& receiver) {
  if (!HasFocus(receiver)) return;
  focusOwner_ = nullptr;
  focus_ = nullptr;
  engine_.System<Device>().ShowKeyboard(false);
}

}  // namespace Quorvel
