#pragma once

#include <string>

// Stands for the daily missions: there are none to advance.
namespace Quorvel {

enum class MissionType {
  UseUndo,
  UseUndoNoLoose,
  UseDrawCard,
  UseDrawCardNoLoose,
  MakeComboCard,
  MakeComboWildcard,
  MakeComboGold,
  MakeCombo,
  MakeComboNoLoose,
  UseWildcard,
  UseWildcardNoLoose,
  PlayCard,
  PlayCardNoLoose,
  PlayCardClubSuit,
  PlayCardClubSuitNoLoose,
  PlayCardDiamondSuit,
  PlayCardDiamondSuitNoLoose,
  PlayCardHeartSuit,
  PlayCardHeartSuitNoLoose,
  PlayCardSpadeSuit,
  PlayCardSpadeSuitNoLoose,
  WinLevel,
  WinLevelNoLoose,
  EarnStars,
  EarnStarsNoLoose,
  WinLevelAllStars,
  WinLevelNoDrawCard,
  EarnGold,
  EarnGoldNoLoose
};

namespace MissionsSetting {
inline void Update(MissionType, int /*amount*/) {}
inline void UpdateOnLevelLost() {}
inline std::string ResetTime() { return {}; }  // the time left until they begin anew
}  // namespace MissionsSetting

}  // namespace Quorvel
