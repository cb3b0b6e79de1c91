#pragma once

#include "base/CommandDelegate.h"
#include "base/Routine.h"
#include "model/results/Result.h"

namespace Quorvel {

// Gives the animation of one record. Called when its turn comes, so that views read the scene as it is then.
using PlaybackHandlerFunc = std::function<Routine(ResultPointer)>;

// When records of one kind play: groups follow each other in rising order, each when the one before has
// ended. With a delay, in seconds, the records of a group play one after the other, with so much between
// them.
struct PlaybackOrder {
  int order = 0;
  float delay = 0;
};
using PlaybackOrders = std::map<ResultKind, PlaybackOrder>;

// Turns the records that one call on the rules has queued into one command.
class ResultTransformer {
 public:
  explicit ResultTransformer(PlaybackHandlerFunc playbackHandler);

  // Without orders all records play side by side. With orders, kinds without one come last.
  CommandDelegate Transform(const std::vector<ResultPointer>& results,
                            const PlaybackOrders& orders = {}) const;

 private:
  CommandDelegate Play(const ResultPointer& result) const;
  PlaybackHandlerFunc playbackHandler_;
};

}  // namespace Quorvel
