#pragma once

#include "core/types/AdTypes.h"
#include "framework/settings/LerpableSetting.h"
#include "framework/settings/SettingCollections.h"
#include "meta/ads/PayerPredictionConfig.h"

namespace Quorvel {

// How much this player is expected to spend, from 0 to 1, and what follows for ads and levels. The service
// that predicts it says one percentile; the one that counts follows it upwards at once, and falls towards it
// with each won level. Who has paid is a payer for good, and nothing is predicted any more.
class PayerPredictionSetting : public Setting<> {
 public:
  using Setting::Setting;
  static constexpr float DefaultAdProbability = 0;
  static constexpr double DefaultGameDifficulty = 1;

 private:
  Setting<bool> usingDefaultPercentile_{this, Sync::Yes, "usingDefaultPercentile"};
  Setting<double> clientPercentile_{this, Sync::Yes, "clientPercentile", -1},
      firebasePercentile_{this, Sync::Yes, "firebasePercentile", -1};
  Setting<bool> isPayer_{this, Sync::Yes, "isPayer"};
  SettingsDict<Setting<float>> adChances_{this, Sync::Yes, "adChances"};
  LerpableSetting gameDifficulty_{this, Sync::Yes, "gameDifficulty", DefaultGameDifficulty};
  Setting<std::int64_t> adInterstitialStartDelay_{this, Sync::Yes, "adInterstitialStartDelay"},
      adRewardedStartDelay_{this, Sync::Yes, "adRewardedStartDelay"};

 public:
  // When the last one was seen, in ticks of UTC, as all four.
  Setting<std::int64_t> AdInterstitialCooldown{this, Sync::Yes, "adInterstitialCooldown"},
      AdRewardedCooldown{this, Sync::Yes, "adRewardedCooldown"};

  double ClientPercentile() const { return clientPercentile_.Value(); }  // both -1 before anybody asked
  double FirebasePercentile() const { return firebasePercentile_.Value(); }
  bool IsPayer() const { return isPayer_.Value(); }

  // --- when ads may come ---
  void ResetAdDelay();  // at each start
  bool IsInterstialDelayOver() const;
  bool IsRewardedDelayOver() const;
  bool IsInterstitialCooldownOver() const;
  bool IsRewardedCooldownOver() const;

  // --- how many, and how hard levels are ---
  float GetProbabilityByPayerPrediction(InterstitialPlacement placement);
  float GetProbabilityByPayerPrediction(RewardedPlacement placement);
  double GetDifficultyByPayerPrediction();

  // --- what changes it ---
  void ForceRecalculation() { RecalculateAllValues(); }  // the level is another one
  void UpdateFirebasePercentile(std::optional<double> percentile);
  void DropClientPercentileDown();  // for each won level
  void SetAsPayer();

 private:
  const PayerPredictionConfig::AdsCooldown* GetAdsCooldown() const;
  void InitPercentiles();
  void RecalculateAllValues();
};

// "RewardedPlacementFreeGold", the key of a placement in the player's data.
std::string GetPlacementString(InterstitialPlacement placement);
std::string GetPlacementString(RewardedPlacement placement);

}  // namespace Quorvel
