#pragma once

#include "engine/scene/Component.h"

namespace Quorvel {

// Offers the newest version of the game, once; for as long as it takes when this one may not be played any
// more.
class GameConfigValidator : public Component {
  COMPONENT_BODY(GameConfigValidator)
 protected:
  void OnStart() override { StartRoutine(Watch()); }

 private:
  Routine Watch();
  void CheckUpdate();

  Subscription versionSubscription_;
  bool hasOffered_ = false;
};

}  // namespace Quorvel
