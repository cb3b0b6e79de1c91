#pragma once

#include "base/Handle.h"

namespace Quorvel {

// What a Handle of the engine can point to: scene objects and components.
class EngineObject : public Tracked {
 public:
  virtual ~EngineObject() = default;
};

}  // namespace Quorvel
