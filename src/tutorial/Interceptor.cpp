#include "tutorial/Interceptor.h"

#include "base/Errors.h"
#include "commands/ColorTweens.h"
#include "engine/ui/UiControl.h"
#include "view/CardView.h"

namespace Quorvel::Tutorial {

COMPONENT(Interceptor, Animatable, FIELDS(pointerAnchor_, interceptionText_, eventTrigger_))

namespace {

constexpr float belowCard = 24;  // units between a card and the arrow below it

void Press(SceneObject& object, const PointerEvent& event, bool isDown) {
  PointerEvent own = event;
  own.Pressed = object;
  for (const auto& component : object.Components()) {
    if (auto* down = dynamic_cast<PointerDownHandler*>(component.get()); down && isDown)
      down->OnPointerDown(own);
    if (auto* up = dynamic_cast<PointerUpHandler*>(component.get()); up && !isDown) up->OnPointerUp(own);
  }
}

void Click(Component& target) {
  if (auto* relay = dynamic_cast<PointerRelay*>(&target)) {
    relay->Relay(PointerEventType::Click, {});
  } else if (auto* button = dynamic_cast<UiButton*>(&target)) {
    button->Click();
  } else if (auto* toggle = dynamic_cast<UiToggle*>(&target)) {
    toggle->SetOn(!toggle->IsOn());
  } else if (auto* card = dynamic_cast<View::CardView*>(&target)) {
    card->OnPointerDown({});
  }
}

}  // namespace

std::optional<WorldBox> WorldBox::Of(const SceneObject& object) {
  glm::vec4 box;  // left, bottom, right, top
  if (const UiRect* rect = UiRect::Of(object)) {
    box = rect->Box();
  } else if (const auto* area = object.Get<TapArea>()) {
    box = {area->Centre() - area->Size() / 2.0f, area->Centre() + area->Size() / 2.0f};
  } else {
    return std::nullopt;
  }
  const glm::vec3 up = object.TransformVector({0, box.w - box.y, 0});
  return WorldBox{object.TransformPoint({(box.x + box.z) / 2, (box.y + box.w) / 2, 0}),
                  {glm::length(object.TransformVector({box.z - box.x, 0, 0})), glm::length(up)},
                  glm::degrees(std::atan2(-up.x, up.y))};
}

float WorldBox::Reach() const {
  const float angle = glm::radians(Turn);
  return (std::abs(std::cos(angle)) * Size.y + std::abs(std::sin(angle)) * Size.x) / 2;
}

void Interceptor::Follow(Component& target, std::function<void()> onTap) {
  const bool isCard = dynamic_cast<View::CardView*>(&target) != nullptr;
  const bool canBeTapped = isCard || dynamic_cast<PointerRelay*>(&target) ||
                           dynamic_cast<UiButton*>(&target) || dynamic_cast<UiToggle*>(&target);
  if (!canBeTapped) throw InvalidOperationError(fmt::format("nobody can tap a {}", target.Class().Name));
  target_ = target;
  const auto tap = [onTap = std::move(onTap), what = Handle<Component>(target)](const PointerEvent&) {
    onTap();
    if (what) Click(*what);
  };
  eventTrigger_->AddEntry(isCard ? PointerEventType::Down : PointerEventType::Click)
      .Handlers.SubscribeForever(tap);
  if (!isCard) {  // the real button gives way under the finger
    for (const bool isDown : {true, false}) {
      eventTrigger_->AddEntry(isDown ? PointerEventType::Down : PointerEventType::Up)
          .Handlers.SubscribeForever([=, what = Handle<SceneObject>(target.Object())](const auto& event) {
            if (what) Press(*what, event, isDown);
          });
    }
  }
  const auto* card = dynamic_cast<View::CardView*>(&target);
  pointed_ = card ? card->GetHighlightable().Get() : target.Object().Get<View::Highlightable>();
  Place();
}

void Interceptor::PointAt(View::Highlightable& target) {
  pointed_ = target;
  SetState(false);
  Place();
}

void Interceptor::ShowArrow(bool isShown) { pointerAnchor_->SetActive(isShown); }

void Interceptor::MoveToCardBottom() {
  isBelow_ = true;
  Place();
}

glm::vec2 Interceptor::RoomForArrow() const {
  constexpr float length = 150;
  if (!pointerAnchor_->ActiveSelf()) return {0, 0};
  return isBelow_ ? glm::vec2(length, 0) : glm::vec2(0, length);
}

void Interceptor::SetState(bool enabled) {
  eventTrigger_->SetEnabled(enabled);
  interceptionText_->SetTakesTaps(enabled);
}

void Interceptor::Tap() {
  const auto& entries = eventTrigger_->Entries();
  if (!entries.empty() && eventTrigger_->Enabled()) entries.front()->Handlers.Raise({});
}

void Interceptor::OnFrame() {
  Place();
  Animatable::OnFrame();
}

// Windows change their shape, and cards move while a lesson waits.
void Interceptor::Place() {
  const SceneObject* what = target_ ? &target_->Object() : pointed_ ? &pointed_->Object() : nullptr;
  const auto box = what ? WorldBox::Of(*what) : std::nullopt;
  if (!box || Object().IsDestroyed()) return;
  const float unit = Object().Parent()->Scale().x;
  UiRect::Of(Object())->SetSize(box->Size / unit);
  Object().SetPosition({box->Middle.x, box->Middle.y, Object().Parent()->Position().z});
  Object().SetLocalEulerAngles({0, 0, box->Turn});
  PlaceArrow(*box);
}

void Interceptor::PlaceArrow(const WorldBox& box) {
  const float z = Object().Position().z;
  const float unit = Object().Parent()->Scale().x;
  if (isBelow_) {
    const float y = box.Middle.y - box.Reach() - belowCard * unit;
    pointerAnchor_->SetPosition({box.Middle.x, y, z});
    pointerAnchor_->SetEulerAngles({0, 0, 180});
  } else if (const SceneObject* anchor = pointed_ ? pointed_->PointerAnchor().Get() : nullptr) {
    const glm::vec3 place = anchor->Position(), up = anchor->Up();
    pointerAnchor_->SetPosition({place.x, place.y, z});
    pointerAnchor_->SetEulerAngles({0, 0, glm::degrees(std::atan2(-up.x, up.y))});
  } else {
    pointerAnchor_->SetPosition({box.Middle.x, box.Middle.y + box.Reach(), z});
    pointerAnchor_->SetEulerAngles({0, 0, 0});
  }
}

Routine Interceptor::AnimateInRoutine() { return AppearAndSway(); }

Routine Interceptor::AnimateOutRoutine() {
  SetState(false);
  co_yield Commands::AlphaTo(targetCanvasGroup_, 0, 0.2);
  RepeatForever({});
  Object().Destroy();
}

}  // namespace Quorvel::Tutorial
