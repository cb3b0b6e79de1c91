#pragma once

#include <glm/glm.hpp>
#include <optional>
#include <string>

namespace Quorvel {

// One thing that the player did with the window, as the input system takes it. What points is the mouse with
// its left button, or one of the fingers.
struct InputEvent {
  enum class Kind {
    PointerDown,
    PointerMove,
    PointerUp,
    PointerCancel,  // the window lost its pointers: what one holds is no click
    Wheel,          // Amount
    Text,           // Text: typed characters
    Key,            // Text: the key's name ("Return", "Backspace", "Left", "A"), also when it repeats
    Back            // the system's back key, or Escape
  };
  Kind What = Kind::PointerMove;
  glm::vec2 Position{0};               // pixels of the window from the top left
  glm::vec2 Amount{0};                 // turns of the wheel, right and up
  std::optional<std::int64_t> Finger;  // none: the mouse
  std::string Text;
  bool IsShift = false, IsControl = false;
};

}  // namespace Quorvel
