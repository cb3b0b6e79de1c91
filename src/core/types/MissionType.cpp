/*
 * Lists the kinds of missions for ENUM, in the header's order.
 */
#include "core/types/MissionType.h"

#include "base/Types.h"

namespace Quorvel {

// Many kinds are followed by their "NoLoose" twin, but not all: WinLevelAllStars has none. A kind
// put in the middle would shift the stored numbers after it, such as PlayCard's 21.
ENUM(MissionType, UseWildcard, UseWildcardNoLoose, UseUndo, UseUndoNoLoose, UseDrawCard, UseDrawCardNoLoose,
     WinLevel, WinLevelNoLoose, WinLevelNoDrawCard, WinLevelAllStars, MakeCombo, MakeComboNoLoose,
     MakeComboGold, MakeComboCard, MakeComboWildcard, EarnGold, EarnGoldNoLoose, EarnStars, EarnStarsNoLoose,
     MakeDonation, GetDonation, PlayCard, PlayCardNoLoose, PlayCardClubSuit, PlayCardClubSuitNoLoose,
     PlayCardDiamondSuit, PlayCardDiamondSuitNoLoose, PlayCardHeartSuit, PlayCardHeartSuitNoLoose,
     PlayCardSpadeSuit, PlayCardSpadeSuitNoLoose)

}  // namespace Quorvel
