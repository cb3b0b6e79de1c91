#pragma once

#include <optional>

#include "core/services/Service.h"
#include "core/types/SkipType.h"

namespace Quorvel {

// What the active experiments say about skipping; none where they say nothing.
class ISkipSettings {
 public:
  virtual ~ISkipSettings() = default;
  virtual std::optional<float> SkipSpeed(SkipType type) const = 0;  // how much faster than usual: 1 doubles
  virtual std::optional<int> AnimationSkipMinLevel() const = 0;     // a level index, from 0
};

}  // namespace Quorvel
