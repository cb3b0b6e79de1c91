/*
 * Turns drags, wheel turns and leftover speed into a new anchored position for the content. A drag
 * either moves the content or goes to the outer scroll area that OnBeginDrag chose for it. OnFrame
 * measures the speed while a finger holds the content, lets it run out or spring back afterwards,
 * and raises Scrolled. MoveTo writes the position, and BackToEnds tells how far a move would
 * overshoot the ends.
 */
#include "engine/ui/ScrollArea.h"

#include "engine/Engine.h"
#include "engine/input/InputSystem.h"
#include "engine/ui/LayoutNode.h"

namespace Quorvel {

ENUM(ScrollEnds, Elastic, Firm, Open)
COMPONENT(ScrollArea, Component,
          FIELDS((content_, As("content")), (viewport_, As("viewport"), MayBeUnbound),
                 (horizontal_, As("horizontal")), (vertical_, As("vertical")),
                 (handsOnDrags_, As("handsOnDrags")), (fitsContent_, As("fitsContent")), (ends_, As("ends")),
                 (inertia_, As("inertia")), (wheelStep_, As("wheelStep"))))

namespace {

constexpr float springSeconds = 0.1f;

// Pulled beyond its end the content follows less and less.
float Rubber(float beyond, float view) {
  if (view <= 0) return 0;
  // With a view of 400, 100 beyond the end gives about 48. The result nears the size of the view
  // but doesn't reach it.
  return (1 - 1 / (std::abs(beyond) * 0.55f / view + 1)) * view * (beyond < 0 ? -1.0f : 1.0f);
}

// A critically damped spring: takes `velocity` over and loses it without swinging.
float Spring(float from, float to, float& velocity, float seconds) {
  // This solves the whole step exactly, so a long frame can't make the spring unstable. Content at
  // rest 100 away is still about 74 away after 0.05 seconds.
  const float stiffness = 2 / springSeconds, decay = std::exp(-stiffness * seconds), away = from - to;
  const float push = (velocity + stiffness * away) * seconds;
  velocity = (velocity - stiffness * push) * decay;
  return to + (away + push) * decay;
}

}  // namespace

UiRect* ScrollArea::Viewport() const { return viewport_ ? viewport_.Get() : UiRect::Of(Object()); }

LayoutWish ScrollArea::HeightWish(float) const {
  if (!fitsContent_ || !content_) return {};
  return {0, content_->Node().Wish(1).Preferred, -1};
}

ScrollArea* ScrollArea::Outer() const {
  SceneObject* parent = Object().Parent();
  return parent ? parent->GetAbove<ScrollArea>() : nullptr;
}

glm::vec2 ScrollArea::Axes() const {
  const ScrollArea* outer = Outer();
  return glm::max(glm::vec2(horizontal_, vertical_), outer ? outer->Axes() : glm::vec2(0));
}

glm::vec4 ScrollArea::ContentBox() const {
  const UiRect &view = *Viewport(), &content = *content_;
  glm::vec2 low(std::numeric_limits<float>::max()), high(-low);
  for (const glm::vec3& corner : content.WorldCorners()) {
    const glm::vec2 at(view.Object().InverseTransformPoint(corner));
    low = glm::min(low, at);
    high = glm::max(high, at);
  }
  // Content smaller than the view gets the spare room added according to its pivot. If it is 300
  // high in a view of 400 and has its pivot at the top, all 100 go below it, so it rests at the
  // upper end.
  const glm::vec2 spare = glm::max(view.Size() - (high - low), glm::vec2(0));
  return {low - spare * content.Pivot(), high + spare * (1.0f - content.Pivot())};
}

glm::vec2 ScrollArea::BackToEnds(const glm::vec2& moved) const {
  glm::vec2 back(0);
  if (ends_ == ScrollEnds::Open) return back;
  const glm::vec4 box = ContentBox(), view = Viewport()->Box();
  for (int axis = 0; axis < 2; ++axis) {
    if (!Scrolls(axis)) continue;
    // The box is tested as if it had moved already. With a view from 0 to 400 and a box from -600
    // to 400, a move by -30 puts the upper side at 370, so 30 brings it back.
    const float low = box[axis] + moved[axis], high = box[axis + 2] + moved[axis];
    constexpr float noise = 0.01f;
    if (high < view[axis + 2] - noise) back[axis] = view[axis + 2] - high;
    if (low > view[axis] + noise) back[axis] = view[axis] - low;
  }
  return back;
}

void ScrollArea::MoveTo(const glm::vec2& position) {
  glm::vec2 now = content_->AnchoredPosition();
  for (int axis = 0; axis < 2; ++axis) {
    if (Scrolls(axis)) now[axis] = position[axis];
  }
  content_->SetAnchoredPosition(now);
}

glm::vec2 ScrollArea::Fraction() const {
  if (!content_ || !Viewport()) return {0, 1};
  const glm::vec4 box = ContentBox(), view = Viewport()->Box();
  const glm::vec2 hidden = glm::vec2(box.z - box.x, box.w - box.y) - Viewport()->Size();
  return {hidden.x > 0 ? (view.x - box.x) / hidden.x : 0, hidden.y > 0 ? (view.y - box.y) / hidden.y : 1};
}

void ScrollArea::SetFraction(const glm::vec2& fraction) {
  if (!content_ || !Viewport()) return;
  const glm::vec4 box = ContentBox(), view = Viewport()->Box();
  const glm::vec2 hidden = glm::vec2(box.z - box.x, box.w - box.y) - Viewport()->Size();
  // The reverse of Fraction: with 600 hidden, 0.25 puts the low side of the box 150 below that of
  // the view.
  const glm::vec2 low = glm::vec2(view.x, view.y) - hidden * fraction;
  MoveTo(content_->AnchoredPosition() + low - glm::vec2(box.x, box.y));
}

void ScrollArea::OnPotentialDrag(const PointerEvent& event) {
  constexpr float slow = 100;  // UI units a second, 5 mm on a phone; a slower one is tapped as if it stood
  if (glm::length(velocity_) > slow) GetEngine().System<InputSystem>().LetGo();
  Stop();
  // The axis of the drag is not known yet, so the outer area has to stop as well.
  if (ScrollArea* outer = handsOnDrags_ ? Outer() : nullptr) outer->OnPotentialDrag(event);
}

void ScrollArea::OnBeginDrag(const PointerEvent& event) {
  const glm::vec2 way = glm::abs(event.Position - event.PressPosition);
  const bool isAcross = way.x > way.y ? !horizontal_ : !vertical_;
  // Without an outer area the drag stays here, and MoveTo ignores the axis that doesn't scroll.
  drags_ = handsOnDrags_ && isAcross ? Outer() : nullptr;
  if (drags_) return drags_->OnBeginDrag(event);
  if (!content_ || !Viewport() || !IsActiveAndEnabled()) return;
  const auto grip = event.PointOn(Viewport()->Object());
  if (!grip) return;
  isDragging_ = true;
  grip_ = *grip;
  start_ = last_ = content_->AnchoredPosition();
  DragBegan.Raise(event);
}

void ScrollArea::OnDrag(const PointerEvent& event) {
  if (drags_) return drags_->OnDrag(event);
  if (!isDragging_ || !content_) return;
  const auto point = event.PointOn(Viewport()->Object());
  if (!point) return;
  const glm::vec2 now = content_->AnchoredPosition();
  // Reckoned from where the drag began, not from the last event, so content pulled past its end
  // comes back just as the finger does.
  glm::vec2 wanted = start_ + *point - grip_;
  const glm::vec2 back = BackToEnds(wanted - now);
  wanted += back;
  if (ends_ == ScrollEnds::Elastic) {
    const glm::vec2 view = Viewport()->Size();
    // The content would be exactly at its end now. With back at -100 and a view of 400 this puts
    // it about 48 beyond.
    wanted -= glm::vec2(Rubber(back.x, view.x), Rubber(back.y, view.y));
  }
  MoveTo(wanted);
}

void ScrollArea::OnEndDrag(const PointerEvent& event) {
  if (ScrollArea* outer = std::exchange(drags_, nullptr).Get()) return outer->OnEndDrag(event);
  if (std::exchange(isDragging_, false)) DragEnded.Raise(event);
}

void ScrollArea::OnWheel(const PointerEvent& event) {
  glm::vec2 turns = event.Wheel;
  if (!vertical_ && horizontal_ && turns.x == 0) turns = {-turns.y, 0};  // a plain wheel moves lists that lie
  const bool isAcross = std::abs(turns.x) > std::abs(turns.y) ? !horizontal_ : !vertical_;
  if (isAcross || !content_ || !Viewport()) {
    if (ScrollArea* outer = Outer()) outer->OnWheel(event);
    return;
  }
  Stop();
  const glm::vec2 way = -turns * wheelStep_;
  // Unless the ends are Open, the wheel stops at them, even where a drag could pull further.
  MoveTo(content_->AnchoredPosition() + way + BackToEnds(way));
}

void ScrollArea::OnDisabled() {
  Stop();
  isDragging_ = false;
  drags_ = nullptr;
}

void ScrollArea::OnFrame() {
  if (!content_ || !Viewport()) return;
  const float seconds = static_cast<float>(GetEngine().UnscaledDeltaTime());
  glm::vec2 position = content_->AnchoredPosition();
  if (isDragging_) {
    // A running mean evens out jerky movement: at 60 frames a second a frame counts for a sixth,
    // and from 0.1 seconds on it replaces the old speed.
    if (seconds > 0)
      velocity_ = glm::mix(velocity_, (position - last_) / seconds, std::min(1.0f, seconds * 10));
  } else {
    const glm::vec2 back = BackToEnds({0, 0});
    for (int axis = 0; axis < 2; ++axis) {
      float& speed = velocity_[axis];
      if (back[axis] != 0 && ends_ == ScrollEnds::Elastic) {
        const float end = position[axis] + back[axis];
        position[axis] = Spring(position[axis], end, speed, seconds);
        // The spring only nears its end, so the last half unit is skipped once it is slow.
        if (std::abs(end - position[axis]) < 0.5f && std::abs(speed) < 10) {
          position[axis] = end;
          speed = 0;
        }
      } else if (speed != 0) {
        // The power makes the loss independent of the frame rate: at 0.135 a speed of 1000 is
        // about 367 after half a second.
        speed *= std::pow(inertia_, seconds);
        if (std::abs(speed) < 10) speed = 0;
        position[axis] += speed * seconds;
      }
    }
    if (position != content_->AnchoredPosition()) {
      if (ends_ == ScrollEnds::Firm) position += BackToEnds(position - content_->AnchoredPosition());
      MoveTo(position);
    }
  }
  position = content_->AnchoredPosition();
  // Comparing with last_ also catches moves made by code or by the wheel.
  if (std::exchange(last_, position) != position) Scrolled.Raise(Fraction());
}

}  // namespace Quorvel
