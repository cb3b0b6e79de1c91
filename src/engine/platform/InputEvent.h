#pragma once

#include <glm/glm.hpp>
#include <string>

namespace Quorvel {

// One thing that the player did with the window, as the input system takes it. There is one pointer: the
// mouse with its left button, or the first finger.
struct InputEvent {
  enum class Kind {
    PointerDown,
    PointerMove,
    PointerUp,
    PointerCancel,  // the window lost the pointer while it was down: not a click
    Wheel,          // Amount
    Text,           // Text: typed characters
    Key,            // Text: the key's name ("Return", "Backspace", "Left", "A"), also when it repeats
    Back            // the system's back key, or Escape
  };
  Kind What = Kind::PointerMove;
  glm::vec2 Position{0};  // pixels of the window from the top left
  glm::vec2 Amount{0};    // turns of the wheel, right and up
  std::string Text;
  bool IsShift = false, IsControl = false;
};

}  // namespace Quorvel
