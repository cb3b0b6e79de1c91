#pragma once

#include "base/Random.h"
#include "engine/ui/UiControl.h"
#include "tests/kit/Pointer.h"

namespace Quorvel {

// One of the buttons at or below the object, by chance, whether it can be reached or not.
inline void TapAnyButton(const SceneObject& object, Random& random) {
  const std::vector<UiButton*> buttons = object.AllBelow<UiButton>();
  if (buttons.empty()) return;
  TapAnyway(buttons[static_cast<std::size_t>(random.Next(static_cast<int>(buttons.size())))]->Object());
}

}  // namespace Quorvel
