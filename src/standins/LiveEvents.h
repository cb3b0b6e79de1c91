#pragma once

// Stands for the live events that are still to come: none runs.
namespace Quorvel::LiveEvents {

enum class Kind { BoardGame, BattlePass };
inline bool IsActive(Kind) { return false; }

}  // namespace Quorvel::LiveEvents
