#pragma once

namespace Quorvel {

// What a daily mission asks for. The numbers are stored and sent, the names are keys in the configuration,
// the texts and the reports. "NoLoose" begins anew with each lost level.
enum class MissionType {
  UseWildcard,
  UseWildcardNoLoose,
  UseUndo,
  UseUndoNoLoose,
  UseDrawCard,
  UseDrawCardNoLoose,
  WinLevel,
  WinLevelNoLoose,
  WinLevelNoDrawCard,
  WinLevelAllStars,
  MakeCombo,
  MakeComboNoLoose,
  MakeComboGold,
  MakeComboCard,
  MakeComboWildcard,
  EarnGold,
  EarnGoldNoLoose,
  EarnStars,
  EarnStarsNoLoose,
  MakeDonation,
  GetDonation,
  PlayCard,
  PlayCardNoLoose,
  PlayCardClubSuit,
  PlayCardClubSuitNoLoose,
  PlayCardDiamondSuit,
  PlayCardDiamondSuitNoLoose,
  PlayCardHeartSuit,
  PlayCardHeartSuitNoLoose,
  PlayCardSpadeSuit,
  PlayCardSpadeSuitNoLoose
};

}  // namespace Quorvel
