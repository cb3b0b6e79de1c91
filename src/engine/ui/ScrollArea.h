#pragma once

#include "base/Event.h"
#include "engine/input/PointerEvent.h"
#include "engine/ui/LayoutSource.h"
#include "engine/ui/UiRect.h"

namespace Quorvel {

enum class ScrollEnds {
  Elastic,  // content can be pulled beyond its ends and springs back
  Firm,
  Open  // no ends
};

// Moves its content under the finger and with the wheel. The content's anchored position is the only state,
// so code may read and set it at any time. It needs a graphic that takes taps (a transparent UiImage will
// do), and mostly a UiRectMask. A finger that stops it taps nothing.
//
// Inside another scroll area it hands drags along an axis that it does not scroll to the outer one.
class ScrollArea : public Component,
                   public PotentialDragHandler,
                   public BeginDragHandler,
                   public DragHandler,
                   public EndDragHandler,
                   public WheelHandler,
                   public LayoutSource {
  COMPONENT_BODY(ScrollArea)
 public:
  UiRect* Content() const { return content_.Get(); }
  void SetContent(UiRect* content) { content_ = content; }
  UiRect* Viewport() const;  // its own rectangle unless the template names another
  bool Horizontal() const { return horizontal_; }
  void SetHorizontal(bool scrolls) { horizontal_ = scrolls; }
  bool Vertical() const { return vertical_; }
  void SetVertical(bool scrolls) { vertical_ = scrolls; }
  glm::vec2 Axes() const;  // 1 for each one along which a drag moves it, or a scroll area around it
  // Off: drags go to the outer scroll area only when code passes them on.
  void SetHandsOnDrags(bool handsOn) { handsOnDrags_ = handsOn; }

  // 0 shows the left and lower end, 1 the right and upper one.
  glm::vec2 Fraction() const;
  void SetFraction(const glm::vec2& fraction);
  const glm::vec2& Velocity() const { return velocity_; }  // UI units a second
  void SetVelocity(const glm::vec2& velocity) { velocity_ = velocity; }
  void Stop() { velocity_ = {}; }

  // With "fitsContent" it wants to be as high as its content, and shrinks where there is less room.
  LayoutWish WidthWish() const override { return {}; }
  LayoutWish HeightWish(float width) const override;
  bool AsksBelow() const override { return fitsContent_; }

  bool IsDragging() const { return isDragging_; }

  Event<glm::vec2> Scrolled;  // with Fraction, whenever the content has moved
  Event<const PointerEvent&> DragBegan, DragEnded;

  void OnPotentialDrag(const PointerEvent& event) override;
  void OnBeginDrag(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  void OnEndDrag(const PointerEvent& event) override;
  void OnWheel(const PointerEvent& event) override;

 protected:
  void OnFrame() override;
  void OnDisabled() override;

 private:
  bool Scrolls(int axis) const { return axis == 0 ? horizontal_ : vertical_; }
  ScrollArea* Outer() const;
  // The content's box in the viewport's coordinates; at least as large as the viewport.
  glm::vec4 ContentBox() const;
  glm::vec2 BackToEnds(const glm::vec2& moved) const;  // what brings content that was moved so far back
  void MoveTo(const glm::vec2& position);

  Handle<UiRect> content_, viewport_;
  bool horizontal_ = false, vertical_ = true, handsOnDrags_ = true, fitsContent_ = false;
  ScrollEnds ends_ = ScrollEnds::Elastic;
  float inertia_ = 0.135f;  // how much of the speed is left after a second; 0 stops with the finger
  float wheelStep_ = 120;   // UI units a turn

  glm::vec2 velocity_{0}, last_{0}, start_{0}, grip_{0};
  bool isDragging_ = false;
  Handle<ScrollArea> drags_;  // the outer one, while the drag is its
};

}  // namespace Quorvel
