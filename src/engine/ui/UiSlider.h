#pragma once

#include "engine/ui/ScrollArea.h"
#include "engine/ui/UiControl.h"

namespace Quorvel {

// A number between two ends, set by dragging the knob or by a tap anywhere on the slider.
//
// The template gives it a child "track"; the "knob" moves along it, and the picture "fill" is filled up to
// the knob. In a list that scrolls up and down, such drags stay the list's.
class UiSlider : public UiControl,
                 public PointerClickHandler,
                 public PotentialDragHandler,
                 public BeginDragHandler,
                 public DragHandler,
                 public EndDragHandler {
  COMPONENT_BODY(UiSlider)
 public:
  float Value() const { return value_; }
  void SetValue(float value);         // calls the listeners when that is a change
  void SetValueQuietly(float value);  // never calls them
  float Least() const { return least_; }
  float Most() const { return most_; }
  void SetRange(float least, float most);  // quietly; the value stays inside

  // Listeners of code get the new value; so does the template's "click" method.
  Event<float> Changed;
  void BindClick(std::string method) { methods_.push_back(std::move(method)); }

  void OnPointerClick(const PointerEvent& event) override;
  void OnPotentialDrag(const PointerEvent& event) override;
  void OnBeginDrag(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  void OnEndDrag(const PointerEvent& event) override;

 protected:
  void OnEnabled() override;

 private:
  float Allowed(float value) const;
  void Follow(const PointerEvent& event);
  void Show();

  float value_ = 0, least_ = 0, most_ = 1;
  bool isWhole_ = false;
  Handle<UiRect> track_, knob_;
  Handle<UiImage> fill_;
  BoundMethods methods_;
  Handle<ScrollArea> drags_;  // the list around it, while the drag is its
};

}  // namespace Quorvel
