#include "engine/ui/UiSlider.h"

#include <cmath>

#include "engine/input/PointerRelay.h"

namespace Quorvel {

COMPONENT(UiSlider, UiControl,
          FIELDS((value_, As("value")), (least_, As("least")), (most_, As("most")), (isWhole_, As("whole")),
                 (track_, As("track")), (knob_, As("knob"), MayBeUnbound), (fill_, As("fill"), MayBeUnbound),
                 (methods_, As("methods"))),
          METHODS(BindClick))

void UiSlider::OnEnabled() {
  UiControl::OnEnabled();
  value_ = Allowed(value_);
  Show();
}

float UiSlider::Allowed(float value) const {
  if (std::isnan(value)) return value_;
  value = std::max(least_, std::min(most_, value));
  return isWhole_ ? std::round(value) : value;
}

void UiSlider::SetValueQuietly(float value) {
  value_ = Allowed(value);
  Show();
}

void UiSlider::SetValue(float value) {
  const float before = value_;
  SetValueQuietly(value);
  if (value_ == before) return;
  const Handle<UiSlider> self = this;
  for (const std::string& method : BoundMethods(methods_)) {
    if (self) CallMethodAbove(Object(), method, Json(static_cast<double>(value_)));
  }
  if (self) Changed.Raise(value_);
}

void UiSlider::SetRange(float least, float most) {
  least_ = least;
  most_ = std::max(least, most);
  SetValueQuietly(value_);
}

void UiSlider::Show() {
  const float part = most_ > least_ ? (value_ - least_) / (most_ - least_) : 0;
  if (fill_) fill_->SetFillAmount(part);
  if (knob_) knob_->SetAnchors({{part, 0.5f}, {part, 0.5f}});
}

void UiSlider::Follow(const PointerEvent& event) {
  const UiRect* track = track_.Get();
  const auto point = track && IsInteractable() ? event.PointOn(track->Object()) : std::nullopt;
  const Rect box = track ? track->LocalRect() : Rect();
  if (!point || box.Width <= 0) return;
  SetValue(least_ + (most_ - least_) * std::clamp((point->x - box.X) / box.Width, 0.0f, 1.0f));
}

void UiSlider::OnPointerClick(const PointerEvent& event) { Follow(event); }

void UiSlider::OnPotentialDrag(const PointerEvent& event) {
  if (auto* list = Object().GetAbove<ScrollArea>()) list->OnPotentialDrag(event);
}
void UiSlider::OnBeginDrag(const PointerEvent& event) {
  const glm::vec2 way = glm::abs(event.Position - event.PressPosition);
  drags_ = way.y > way.x ? Object().GetAbove<ScrollArea>() : nullptr;
  if (drags_) return drags_->OnBeginDrag(event);
  Follow(event);
}
void UiSlider::OnDrag(const PointerEvent& event) {
  if (drags_) return drags_->OnDrag(event);
  Follow(event);
}
void UiSlider::OnEndDrag(const PointerEvent& event) {
  if (ScrollArea* list = std::exchange(drags_, nullptr).Get()) list->OnEndDrag(event);
}

}  // namespace Quorvel
