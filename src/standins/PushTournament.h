#pragma once

#include <functional>

#include "core/types/Tournaments.h"

namespace Quorvel {

// Stands for the notice of what a level is worth in a tournament: none runs, so nothing is said.
struct TournamentNotificationData {
  int score = 0;
  TournamentTypes tournament{};
  int scoreRank = 0;  // the place of the score among all that the tournament gives
  std::function<void()> AfterAction;
};
namespace PushTournament {
inline void Show(const TournamentNotificationData& data) {
  if (data.AfterAction) data.AfterAction();
}
}  // namespace PushTournament

}  // namespace Quorvel
