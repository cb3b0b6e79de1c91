#pragma once

#include "tutorial/Animatable.h"

namespace Quorvel::Tutorial {

// Where a pointer's tip looks, in eighths of a turn.
enum class PointerAnchor {
  Center,
  UpperLeft,
  UpperCenter,
  UpperRight,
  RightCenter,
  LowerRight,
  LowerCenter,
  LowerLeft,
  LeftCenter
};

// An arrow or paw that stays where it is put, and beckons.
class Pointer : public Animatable {
  COMPONENT_BODY(Pointer)
 public:
  void SetAnchor(PointerAnchor anchor);

 protected:
  Routine AnimateInRoutine() override;
  Routine AnimateOutRoutine() override;
};

}  // namespace Quorvel::Tutorial
