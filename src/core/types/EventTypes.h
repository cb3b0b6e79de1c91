#pragma once

namespace Quorvel {

// Kinds of live events. The numbers are configured.
enum class EventTypes { Theme, WinStreak, PlayApartTogether, PiggyBank, BoardGame, LuckyWheel, BattlePass };

}  // namespace Quorvel
