#pragma once

#include <string>

#include "core/services/Service.h"

namespace Quorvel {

// What cards want to know of the board-game event, whose shards some of them carry.
class IBoardGameFacts {
 public:
  virtual ~IBoardGameFacts() = default;
  virtual bool IsBoardGameActive() const = 0;
  // Where the pictures of the current event's shards are loaded from.
  virtual std::string ShardSpriteAddress() const = 0;
  virtual std::string ShardGlowSpriteAddress() const = 0;
};

}  // namespace Quorvel
