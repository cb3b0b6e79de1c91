#include "ui/widgets/ButtonTapGuard.h"

#include "engine/Engine.h"
#include "engine/input/InputSystem.h"
#include "engine/render/Drawable.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UiControl.h"
#include "presentation/popups/PopupBase.h"

namespace Quorvel {

COMPONENT(ButtonTapGuard, Component, FIELDS(afterSeen_, afterHaste_))

bool ButtonTapGuard::TakesPress() const {
  return !IsActiveAndEnabled() || (GetEngine().UnscaledTime() >= readyAt_ && IsAtRest());
}

// A row that moves up under the finger may do so between two looks.
bool ButtonTapGuard::IsAtRest() const {
  constexpr float sway = 0.2f;  // units of the world
  return glm::distance(Object().Position(), place_) < sway;
}

void ButtonTapGuard::WaitFor(double seconds) {
  readyAt_ = std::max(readyAt_, GetEngine().UnscaledTime() + seconds);
}

void ButtonTapGuard::OnFrame() {
  constexpr double pause = 0.1;  // seconds between two looks, as each costs as much as a tap
  const double now = GetEngine().UnscaledTime();
  if (now < nextLook_ && IsAtRest()) return;
  nextLook_ = now + pause;
  if (IsAtRest() && IsInFullView()) return;
  place_ = Object().Position();
  WaitFor(afterSeen_);
}

// Popups fade in. One that can't be closed yet is still showing what the last tap has brought.
bool ButtonTapGuard::IsInFullView() const {
  const auto* button = Object().Get<UiControl>();
  const auto* popup = Object().GetAbove<PopupBase>();
  return button && button->IsInteractable() && (!popup || popup->MayClose()) &&
         CanvasGroup::IsOpaque(Object()) && IsInReach();
}

// A list may hide nearly all of it, and something else may lie over its middle.
bool ButtonTapGuard::IsInReach() const {
  const Rect rect = UiRect::Of(Object())->LocalRect();
  return std::ranges::any_of(std::array{0.5f, 0.1f, 0.9f}, [&](float height) {
    const glm::vec2 point = rect.Min() + rect.Size() * glm::vec2(0.5f, height);
    const auto hit =
        GetEngine().System<InputSystem>().FindHitAt(Object().TransformPoint(glm::vec3(point, 0)));
    return hit.What && hit.What->Object().IsBelow(Object());
  });
}

}  // namespace Quorvel
