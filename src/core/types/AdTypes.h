#pragma once

namespace Quorvel {

enum class AdType { None, Banner, Interstitial, RewardedVideo };
enum class AdNetworkType { None, Fake, AdMob };

// The places that offer an ad for a reward, and those that show one in between.
enum class RewardedPlacement {
  DailyReward,
  FreeGold,
  GardenReward,
  EndgameWon,
  EndgameLost,
  CardDraw,
  StarChest,
  WorldChest,
  ClubChest,
  TournamentStarsChest,
  TournamentFlowersChest,
  Shared
};
enum class InterstitialPlacement { EndgameWon, EndgameLost, Shared };

}  // namespace Quorvel
