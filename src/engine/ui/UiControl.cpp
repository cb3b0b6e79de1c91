/*
 * Gives controls a look for each state and turns taps into clicks and switches. Pointer events,
 * SetInteractable and enabling go through Enter, which sets state_ and calls ShowState; that wears
 * the new look at once or starts Change, which mixes the two looks frame by frame. Toggles search
 * upward for their group and a group searches downward for its toggles, so neither keeps a list of
 * the other.
 */
#include "engine/ui/UiControl.h"

#include "engine/Engine.h"
#include "engine/input/PointerRelay.h"
#include "engine/ui/Canvas.h"

namespace Quorvel {

ENUM(ControlState, Normal, Pressed, Disabled)
COMPONENT(UiControl, Component,
          FIELDS((interactable_, As("interactable")), (face_, As("face"), MayBeUnbound),
                 (graphic_, As("graphic"), MayBeUnbound), (pressedScale_, As("pressedScale")),
                 (pressedTint_, As("pressedTint")), (disabledTint_, As("disabledTint"))))
COMPONENT(UiButton, UiControl,
          FIELDS((methods_, As("methods")), (text_, MayBeUnbound), (back_, MayBeUnbound), disabledSprite_,
                 disabledStyle_),
          METHODS(BindClick, Click))
COMPONENT(UiToggle, UiControl,
          FIELDS((isOn_, As("on")), (mark_, As("mark"), MayBeUnbound),
                 (offMark_, As("offMark"), MayBeUnbound), (methods_, As("methods"))),
          METHODS(BindClick))
COMPONENT(UiToggleGroup, Component, FIELDS((mayBeEmpty_, As("mayBeEmpty"))))

namespace {

constexpr float pressSeconds = 0.07f, releaseSeconds = 0.22f;

// A little too far and back.
float Settle(float t) {
  const float left = t - 1;
  // Runs from 0 at t = 0 to 1 at t = 1, with a peak of about 1.09 near t = 0.59.
  return 1 + 2.6f * left * left * left + 1.6f * left * left;
}

}  // namespace

void UiControl::SetInteractable(bool interactable) {
  if (std::exchange(interactable_, interactable) == interactable) return;
  Enter(interactable ? ControlState::Normal : ControlState::Disabled);
}
bool UiControl::IsInteractable() const {
  return interactable_ && IsActiveAndEnabled() && CanvasGroup::IsInteractable(Object());
}

void UiControl::OnEnabled() { Enter(interactable_ ? ControlState::Normal : ControlState::Disabled, true); }
void UiControl::OnDisabled() {
  change_.Stop();
  // The release may not arrive while the control is off, so the press ends here.
  if (state_ == ControlState::Pressed) state_ = ControlState::Normal;
  Wear(LookOf(state_));
}

void UiControl::OnPointerDown(const PointerEvent&) {
  if (IsInteractable()) Enter(ControlState::Pressed);
}
void UiControl::OnPointerUp(const PointerEvent&) {
  // A control that was disabled while held stays Disabled when the finger lifts.
  if (state_ == ControlState::Pressed) Enter(ControlState::Normal);
}
// The finger may leave the control and come back while it holds it.
void UiControl::OnPointerEnter(const PointerEvent& event) {
  if (event.Pressed == &Object()) OnPointerDown(event);
}
void UiControl::OnPointerExit(const PointerEvent& event) {
  if (event.Pressed == &Object()) OnPointerUp(event);
}

void UiControl::Enter(ControlState state, bool atOnce) {
  if (!atOnce && state_ == state) return;
  state_ = state;
  ShowState(state, atOnce || !IsActiveAndEnabled());
}

UiControl::Look UiControl::LookOf(ControlState state) const {
  if (state == ControlState::Pressed) return {pressedScale_, pressedTint_};
  return {1, state == ControlState::Disabled ? DisabledTint() : Color()};
}

void UiControl::ShowState(ControlState state, bool atOnce) {
  change_.Stop();
  const Look to = LookOf(state);
  if (atOnce) return Wear(to);
  // Starting from look_, which is what it wears right now, lets a release in the middle of a press
  // go on without a jump.
  change_ = StartRoutine(Change(look_, to, state == ControlState::Pressed ? pressSeconds : releaseSeconds),
                         RoutineTime::Unscaled);
}

Routine UiControl::Change(Look from, Look to, float seconds) {
  for (float t = 0; t < 1;) {
    co_yield nullptr;
    // t ends at exactly 1, so the last look worn is the target itself. Wear depends on that,
    // because it recognises rest by a scale of exactly 1.
    t = std::min(1.0f, t + static_cast<float>(GetEngine().UnscaledDeltaTime()) / seconds);
    const bool springs = to.Scale > from.Scale;
    Wear({glm::mix(from.Scale, to.Scale, springs ? Settle(t) : t), Color::Mix(from.Tint, to.Tint, t)});
  }
}

void UiControl::Wear(const Look& look) {
  if (SceneObject* face = face_.Get()) {
    if (look_.Scale == 1) faceScale_ = face->LocalScale();  // others may scale it while it is at rest
    // Multiplies the scale at rest, not the current one: a face at 2 pressed to 0.9 becomes 1.8,
    // and the steps of a change don't pile up.
    if (look.Scale != look_.Scale) face->SetLocalScale(*faceScale_ * glm::vec3(look.Scale, look.Scale, 1));
  }
  const bool hasNewTint = std::exchange(look_, look).Tint != look.Tint;
  if (!hasNewTint) return;
  if (graphic_) return graphic_->SetStateTint(look.Tint);
  for (UiGraphic* graphic : Object().AllBelow<UiGraphic>(true)) graphic->SetStateTint(look.Tint);
}

void UiButton::SetText(std::string text) {
  if (text_) text_->SetText(std::move(text));
}

void UiButton::ShowState(ControlState state, bool atOnce) {
  UiControl::ShowState(state, atOnce);
  if (!disabledSprite_) return;
  const bool isDisabled = state == ControlState::Disabled;
  if (back_) back_->SetOverrideSprite(isDisabled ? disabledSprite_ : nullptr);
  // Nothing to do if the style already fits. This also keeps a second entry into Disabled, as from
  // OnEnabled, from storing disabledStyle_ as the style to return to.
  if (!text_ || disabledStyle_.empty() || (text_->StyleName() == disabledStyle_) == isDisabled) return;
  if (isDisabled) enabledStyle_ = text_->StyleName();
  text_->SetStyle(isDisabled ? disabledStyle_ : enabledStyle_);
}

void UiButton::Click() {
  for (const std::string& method : BoundMethods(methods_)) CallMethodAbove(Object(), method);
  Clicked.Raise();
}
void UiButton::OnPointerClick(const PointerEvent&) {
  if (IsInteractable()) Click();
}

void UiToggle::OnEnabled() {
  UiControl::OnEnabled();
  ShowMarks();
}
void UiToggle::ShowMarks() {
  if (mark_) mark_->SetActive(isOn_);
  if (offMark_) offMark_->SetActive(!isOn_);
}

UiToggleGroup* UiToggle::Group() const { return Object().GetAbove<UiToggleGroup>(); }

void UiToggle::SetOnQuietly(bool on) {
  // Tells neither listeners nor the group, so other toggles stay as they are.
  if (std::exchange(isOn_, on) == on) return;
  ShowMarks();
  GetEngine().MarkChanged();
}

void UiToggle::SetOn(bool on) {
  if (isOn_ == on) return;
  SetOnQuietly(on);
  // Listeners of the other toggles may destroy this one, so the handle tells whether it is still
  // there to notify.
  const Handle<UiToggle> self = this;
  if (UiToggleGroup* group = on ? Group() : nullptr) {
    for (UiToggle* other : group->Toggles()) {
      // Switching off doesn't look for a group, so these calls can't go in circles. Listeners hear
      // that the old toggle is off before they hear that this one is on.
      if (other != this) other->SetOn(false);
    }
  }
  if (self) Notify();
}

void UiToggle::Notify() {
  for (const std::string& method : BoundMethods(methods_)) CallMethodAbove(Object(), method, Json(isOn_));
  Changed.Raise(isOn_);
}

void UiToggle::OnPointerClick(const PointerEvent&) {
  if (!IsInteractable()) return;
  const UiToggleGroup* group = Group();
  // A tap can't switch off the toggle that is on in a group that must not be empty; SetOn(false)
  // from code still does.
  if (isOn_ && group && !group->MayBeEmpty()) return;
  SetOn(!isOn_);
}

std::vector<UiToggle*> UiToggleGroup::Toggles() const {
  std::vector<UiToggle*> toggles = Object().AllBelow<UiToggle>(true);
  // The search also reaches toggles of groups nested below, and those belong to the nearer group.
  std::erase_if(toggles, [this](const UiToggle* toggle) { return toggle->Group() != this; });
  return toggles;
}
UiToggle* UiToggleGroup::Current() const {
  for (UiToggle* toggle : Toggles()) {
    if (toggle->IsOn()) return toggle;
  }
  return nullptr;
}

}  // namespace Quorvel
