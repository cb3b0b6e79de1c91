#include "core/types/SpriteAsset.h"

#include "base/Types.h"

namespace Quorvel {

ENUM(SpriteAsset, GoldCoin, FreePlay, FreePlayBig, Stars4, Stars5, PackRare, PackLegendary, Crown, ClubChest,
     GoldFish, Score, Stars3, Stars2, Stars1, GoldenStar1, GoldenStar2, GoldenStar4, GoldenStar5, GoldenStar3,
     Diamond, SinglePlayerIcon, ClubMembersIcon, Flower, Microphone, StarScore, PiggyCoin, Plus,
     RankingGoldStar, AlarmClock, Dice, ShardPlaceHolder, TrophyPlaceHolder, Level, ClubName, Globe, None)

std::string AsSpriteTag(SpriteAsset asset) { return fmt::format("<sprite=\"{}\" index=0>", NameOf(asset)); }

std::string GetGoldenStarSprite(int starCount) {
  return fmt::format(" <sprite=\"GoldenStar{}\" index=0>", starCount);
}

}  // namespace Quorvel
