#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/OrderedMap.h"
#include "core/types/BadgeCountType.h"
#include "core/types/SkipType.h"
#include "model/LevelTuningFile.h"

namespace Quorvel {

using BoardClearanceCombo = BoardCombo;

// Which levels carry a feature: `fixedValues`, and from a minimum level on every so many levels. Levels are
// numbered from 1.
struct BaseIntervalConfig {
  std::vector<int> fixedValues;
  OrderedMap<int, int> minLvlToInterval;  // an interval of 0 marks only the minimum level itself

  // crownRunStartLvl is the level at which the player entered the crown run; its levels count anew.
  bool IsFeatureLvl(int lvl, std::optional<int> crownRunStartLvl = {}) const;
  // From startLvl up to and with startLvl + count; none without intervals.
  std::optional<std::vector<int>> LevelsWithFeature(int startLvl, int count,
                                                    std::optional<int> crownRunStartLvl = {}) const;
  std::optional<int> IntervalFor(int lvl) const;
  std::optional<int> GetMinLvl() const;

 private:
  const std::pair<int, int>& GetStartPoint(int value) const;
};

struct InterstitialRules {
  std::optional<bool> usePayerPrediction;
  std::optional<int> countPerSession;
  std::optional<bool> onlyOnLevelWon, notWithRewarded;
  std::optional<int> interstitialsPurchaseCooldownDays;
};
struct DifficultyRules {
  bool usePayerPrediction = false;
};

// The values that experiments can change. An absent one leaves the choice to the next source: experiments in
// their order, then the global values, then the reader's own default (ConfigurationValues::GetConfigValue).
struct ConfigurationDelta {
  using Ads = InterstitialRules;
  using GameDifficulty = DifficultyRules;

  std::optional<OrderedMap<std::string, int>> worldPathNumbers;  // read by nobody
  std::optional<Ads> ads;
  std::optional<GameDifficulty> gameDifficulty;
  std::optional<BaseIntervalConfig> wheelConfig, luckyWands, luckyArrows;
  // Can only be switched on: a false changes nothing.
  std::optional<bool> useNewEndgameWithoutLostGoods, useLevellessProgress, activateBetForEOC;
  std::optional<std::string> startGoldBundle;
  std::optional<int> autoSyncDiff;
  std::optional<OrderedMap<SkipType, float>> skipSpeeds;
  std::optional<OrderedMap<BadgeCountType, bool>> supportedBadgeCountTypes;
  std::optional<int> minLevelGarden, maxGoldBalanceGarden;
  std::optional<int> minLevelComeback, maxGoldBalanceComeback;
  std::optional<bool> newSessionComeback;
  std::optional<int> clubMinLevelIndex, adButtonAwaitTimeInSeconds, levellessStarChestStarsToSkip;
  std::optional<int> missionsStartLevelIndex, separateMissionsLevelStart;
  std::optional<int> hiddenBaseCarrots, animationSkipMinLevel;
  std::optional<bool> useNewFunnel;
  std::optional<int> starsToSpectacularWin, starsToMagnificentWin, wildCardFtueLevel;
  std::optional<BoardClearanceCombo> normal, helping, stopping;
  std::optional<bool> useAdCooldown;  // read by nobody
  std::optional<int> stockCut, minStockLeft;
  std::optional<std::string> tipText;
  std::optional<int> contentVersion;
  std::optional<std::string> lvlDiffCurve;
  std::optional<std::string> amazonAppID_Google, amazonInterstitialUUID_Google, amazonBannerUUID_Google,
      amazonRewardedUUID_Google;
  std::optional<bool> enableAmazonTesting;
  // Read by nobody.
  std::optional<std::string> amazonAppID_Apple, amazonInterstitialUUID_Apple, amazonBannerUUID_Apple,
      amazonRewardedUUID_Apple;
};

struct GlobalConfigValues : ConfigurationDelta {};

// Reads them.
class ConfigurationValues {
 public:
  // The experiments in their order, then the values for everybody.
  virtual std::vector<const ConfigurationDelta*> Deltas() const { return {}; }

  // Of the first that says one, else none.
  //
  //   config.GetConfigValue(&ConfigurationDelta::minLevelGarden).value_or(4)
  template <class T>
  std::optional<T> GetConfigValue(std::optional<T> ConfigurationDelta::* value) const {
    return GetConfigValue(value, [](const T&) { return true; });
  }
  // The same when only some values count as said.
  template <class T, class Counts>
  std::optional<T> GetConfigValue(std::optional<T> ConfigurationDelta::* value, Counts counts) const {
    for (const ConfigurationDelta* delta : Deltas()) {
      if (delta->*value && counts(*(delta->*value))) return delta->*value;
    }
    return std::nullopt;
  }
  // One value of a group, read by itself.
  template <class Group, class T>
  std::optional<T> GetConfigValue(std::optional<Group> ConfigurationDelta::* group,
                                  std::optional<T> Group::* value) const {
    const auto said = GetConfigValue(group, [value](const Group& one) { return (one.*value).has_value(); });
    return said ? (*said).*value : std::nullopt;
  }
  // Whether any of them switches it on.
  bool HasExperimentFlag(std::optional<bool> ConfigurationDelta::* flag) const {
    return GetConfigValue(flag, [](bool isSet) { return isSet; }).has_value();
  }

 protected:
  ~ConfigurationValues() = default;
};

}  // namespace Quorvel
