/*
 * Carries an authored motion over to other end points, frame by frame. Progress along the straight
 * line and the height above it are handled apart, so the arc keeps its form when the line is
 * stretched or tilted.
 */
#include "view/helpers/AnimProxy.h"

#include "engine/ui/UiRect.h"

namespace Quorvel {

COMPONENT(AnimProxy, Component,
          FIELDS(x_, y_, relativeY_, scaleY_, origin_, end_, (translatedObject_, MayBeUnbound),
                 isRectTransform_))

void AnimProxy::SetTarget(const glm::vec2& target, std::optional<glm::vec2> origin, float scaleY) {
  newTarget_ = target;
  newOrigin_ = origin.value_or(newOrigin_);
  scaleY_ = scaleY;
}

void AnimProxy::OnWake() {
  x_ = origin_.x;
  y_ = origin_.y;
}

void AnimProxy::OnFrame() {
  if (!translatedObject_) return;
  const float width = end_.x - origin_.x;
  // An upright motion only tells relativeY_.
  const float t = width != 0 ? (x_ - origin_.x) / width : relativeY_;
  const float line = origin_.y + relativeY_ * (end_.y - origin_.y);
  // With an authored line from (0, 0) to (10, 0), the point (5, 2) at relativeY_ 0.5, new ends (0,
  // 0) and (20, 10) and scaleY_ 0.5, the place is (10, 5 + 2 * 0.5) = (10, 6).
  const glm::vec2 place(newOrigin_.x + t * (newTarget_.x - newOrigin_.x),
                        newOrigin_.y + relativeY_ * (newTarget_.y - newOrigin_.y) + (y_ - line) * scaleY_);
  if (isRectTransform_) {
    if (UiRect* rect = translatedObject_->Get<UiRect>()) rect->SetAnchoredPosition(place);
  } else {
    translatedObject_->SetPosition({place, translatedObject_->Position().z});
  }
}

}  // namespace Quorvel
