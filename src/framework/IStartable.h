#pragma once

#include "base/Routine.h"

namespace Quorvel {

// A service in the list of DataFramework::StartServices. They start one after the other: all Start routines
// to their end, then all LateStart. The title waits for them, so whatever they wait for needs a limit.
class IStartable {
 public:
  virtual ~IStartable() = default;
  virtual Routine Start() = 0;
  virtual Routine LateStart() = 0;
};

}  // namespace Quorvel
