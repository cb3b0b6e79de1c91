#pragma once

namespace Quorvel {

// What a reward comes in. The numbers are stored: add new ones at the end.
enum class ChestType {
  None,
  Generic,
  Club,
  Star,
  Crown1,
  Crown2,
  Crown3,
  CrownRest,
  GiftBox,
  GiftBoxBig,
  GiftBoxHuge,
  ClubGiftBox,
  ClubGiftBoxBig,
  ClubGiftBoxHuge,
  Flower0,
  Flower1,
  Flower2,
  Flower3,
  ReachStars0,
  ReachStars1,
  ReachStars2,
  ReachStars3,
  LoginStreak,
  WorldEnd,
  ClubTiers,
  RewardBronze,
  RewardSilver,
  RewardGold,
  RewardDiamond,
  BattlePassRewardBox,
  BattlePassFinalRewardBox
};

// What events and tournaments count.
enum class ScoreTypes { Stars, Crowns, Flower, ReachForTheStars, PiggyCoin };

}  // namespace Quorvel
