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

// What others ask of the player's free plays.
bool IsPlayApartActive();
// The way to the next one, from 0 to 1, and the seconds left; none while he holds as many as the event gives.
struct PlayApartRefill {
  double Progress = 0, SecondsLeft = 0;
};
std::optional<PlayApartRefill> GetPlayApartRefill();
void CheckPlayApart();  // gives what is due; may be called all the time

}  // namespace Quorvel
