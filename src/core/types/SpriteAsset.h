#pragma once

#include <string>

namespace Quorvel {

// The pictures that can stand inside a text.
enum class SpriteAsset {
  GoldCoin,
  FreePlay,
  FreePlayBig,
  Stars4,
  Stars5,
  PackRare,
  PackLegendary,
  Crown,
  ClubChest,
  GoldFish,
  Score,
  Stars3,
  Stars2,
  Stars1,
  GoldenStar1,
  GoldenStar2,
  GoldenStar4,
  GoldenStar5,
  GoldenStar3,
  Diamond,
  SinglePlayerIcon,
  ClubMembersIcon,
  Flower,
  Microphone,
  StarScore,
  PiggyCoin,
  Plus,
  RankingGoldStar,
  AlarmClock,
  Dice,
  ShardPlaceHolder,
  TrophyPlaceHolder,
  Level,
  ClubName,
  Globe,
  None
};

// The tag that puts the picture into a text: <sprite="GoldCoin" index=0>
std::string AsSpriteTag(SpriteAsset asset);
// So many golden stars, with a blank before them.
std::string GetGoldenStarSprite(int starCount);

}  // namespace Quorvel
