#pragma once

namespace Quorvel {

// What a message or an event can open. The numbers and names are stored.
enum class PopupLink {
  None,
  Shop,
  PiggyBank,
  WeeklyTournament,
  Club,
  Test,
  BattlePass,
  Offer,
  Collectables,
  WinStreak,
  ClubChest,
  Garden
};

}  // namespace Quorvel
