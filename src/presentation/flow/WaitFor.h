#pragma once

#include "commands/Commands.h"
#include "presentation/flow/Answer.h"

namespace Quorvel {

// Every wait for the outside has a limit, in seconds that no time scale stretches. The condition itself says
// afterwards how it went. Only a wait for the player has no limit.
//
//   co_yield WaitFor([this] { return isLoaded_; }, 10);
//   if (!isLoaded_) ...
CommandDelegate WaitFor(CommandCondition isDone, double limit);

// Closes the answer when the time is up, so that a late one can't surprise whoever has gone on without it.
template <class T>
CommandDelegate WaitFor(Answer<T> answer, double limit) {
  return Commands::Sequence(WaitFor([answer] { return answer.HasCome(); }, limit),
                            Commands::Do([answer] { answer.Refuse(); }));
}

}  // namespace Quorvel
