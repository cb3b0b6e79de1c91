#pragma once

#include "meta/events/QuorvelEvent.h"

namespace Quorvel {

// While it runs, time brings free plays.
class PlayApartTogether : public QuorvelEvent {
 public:
  int freeplayTimeoutInSeconds = 0;  // for each of them; 0 brings none
  int maxFreeplays = 0;              // in the player's hands

  const ClassInfo* GetEntryPopupType() const override;
};

}  // namespace Quorvel
