#pragma once

#include "core/services/Service.h"

namespace Quorvel {

// The little that lower folders want to know about the player.
class IPlayerFacts {
 public:
  virtual ~IPlayerFacts() = default;
  virtual int LevelIndex() const = 0;  // of the current level, from 0: the player reads one more
  // Whether the rewards that a win streak brings at the start of a level may be shown shortly.
  virtual bool CanSkipStreakAnimation() const { return false; }
};

}  // namespace Quorvel
