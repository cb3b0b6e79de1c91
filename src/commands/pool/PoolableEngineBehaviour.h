#pragma once

#include "engine/scene/SceneObject.h"

namespace Quorvel {

// Whose pictures a pooled object needs. The numbers are stored: add new ones at the end.
enum class PoolableEventGroupTags {
  ObjectPool,  // nobody's
  PlayApartTogether,
  ClubChest,
  WinStreakJuggling,
  WinStreakFlyHigh,
  PiggyBank,
  CollectablesStart,
  ComebackDaily,
  CrownRun,
  Clubs,
  GoldenGarden,
  Missions,
  Collectables,
  ChestReward,
  JoinClub,
  SyncPopup
};

class IPoolable {
 public:
  virtual ~IPoolable() = default;
  // As if it had just been made. Its routines have ended by then, but it must stop queues of its own.
  virtual void Restore() = 0;
};

// The base of whatever the object pool hands out.
class PoolableEngineBehaviour : public Component, public IPoolable {
  COMPONENT_BODY(PoolableEngineBehaviour)
 public:
  virtual PoolableEventGroupTags EventGroup() const { return PoolableEventGroupTags::ObjectPool; }
};

}  // namespace Quorvel
