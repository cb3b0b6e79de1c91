#include "tutorial/Pointer.h"

#include "commands/ColorTweens.h"

namespace Quorvel::Tutorial {

COMPONENT(Pointer, Animatable)

void Pointer::SetAnchor(PointerAnchor anchor) {
  Object().SetLocalEulerAngles({0, 0, -45.0f * static_cast<float>(anchor)});
}

Routine Pointer::AnimateInRoutine() { return AppearAndSway(); }

Routine Pointer::AnimateOutRoutine() {
  co_yield Commands::AlphaTo(targetCanvasGroup_, 0, 0.2);
  RepeatForever({});
  Object().SetActive(false);
}

}  // namespace Quorvel::Tutorial
