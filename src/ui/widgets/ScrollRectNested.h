#pragma once

#include "engine/ui/ScrollArea.h"

namespace Quorvel {

// A scroll area inside another one, to which it gives the drags along its blocked axis. One more component
// may want to know when such a drag begins and ends.
class ScrollRectNested : public ScrollArea {
  COMPONENT_BODY(ScrollRectNested)
 public:
  void OnPotentialDrag(const PointerEvent& event) override;
  void OnBeginDrag(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  void OnEndDrag(const PointerEvent& event) override;

 protected:
  void OnWake() override { SetHandsOnDrags(false); }

 private:
  Handle<ScrollArea> parentScrollRect_;
  Handle<Component> additionalLister_;
  bool routeToParent_ = false;
};

}  // namespace Quorvel
