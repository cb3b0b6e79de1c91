#pragma once

#include "engine/ui/Canvas.h"

namespace Quorvel {

// The game is made for upright screens. In a window that is wider than high some of its rectangles get
// another place and size, and go back when it changes again.
class WideLayout : public WindowFitter {
  COMPONENT_BODY(WideLayout)
 public:
  struct Place {
    Handle<UiRect> rect;
    std::optional<UiAnchors> anchor;  // as it was, without one
    glm::vec2 pos{0};
    std::optional<glm::vec2> size;
    float scale = 1;  // times its own
  };
  void Fit() override;

 private:
  struct Rest {
    UiAnchors Anchors;
    glm::vec2 Position{0}, Size{0};
    glm::vec3 Scale{1};
  };
  void Spread();
  void GoBack();
  std::vector<Place> places_;
  float from_ = 1;          // so many times as wide as high, as far as the places need it
  std::vector<Rest> rest_;  // while the window is wide
};

}  // namespace Quorvel
