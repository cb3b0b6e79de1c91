#include "core/types/RewardTypes.h"

#include "base/Types.h"

namespace Quorvel {

ENUM(ChestType, None, Generic, Club, Star, Crown1, Crown2, Crown3, CrownRest, GiftBox, GiftBoxBig,
     GiftBoxHuge, ClubGiftBox, ClubGiftBoxBig, ClubGiftBoxHuge, Flower0, Flower1, Flower2, Flower3,
     ReachStars0, ReachStars1, ReachStars2, ReachStars3, LoginStreak, WorldEnd, ClubTiers, RewardBronze,
     RewardSilver, RewardGold, RewardDiamond, BattlePassRewardBox, BattlePassFinalRewardBox)
ENUM(ScoreTypes, Stars, Crowns, Flower, ReachForTheStars, PiggyCoin)

}  // namespace Quorvel
