#pragma once

#include "core/services/Service.h"

namespace Quorvel {

// What quests want to know of features that advance them.
class IMissionFacts {
 public:
  virtual ~IMissionFacts() = default;
  virtual int CurrentlyCompleted() const = 0;  // of today's missions
};
class IAlbumFacts {
 public:
  virtual ~IAlbumFacts() = default;
  virtual bool CanShowCollectablesEvent() const = 0;
  virtual int GetLeftSetsToComplete() const = 0;
};

}  // namespace Quorvel
