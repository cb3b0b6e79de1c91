#include "framework/config/ConfigurationDelta.h"

#include "base/Contains.h"
#include "base/Types.h"

namespace Quorvel {

RECORD(BaseIntervalConfig, fixedValues, minLvlToInterval)
RECORD(InterstitialRules, usePayerPrediction, countPerSession, onlyOnLevelWon, notWithRewarded,
       interstitialsPurchaseCooldownDays)
RECORD(DifficultyRules, usePayerPrediction)
RECORD(ConfigurationDelta, worldPathNumbers, ads, gameDifficulty, wheelConfig, luckyWands, luckyArrows,
       useNewEndgameWithoutLostGoods, useLevellessProgress, activateBetForEOC, startGoldBundle, autoSyncDiff,
       skipSpeeds, supportedBadgeCountTypes, minLevelGarden, maxGoldBalanceGarden, minLevelComeback,
       maxGoldBalanceComeback, newSessionComeback, clubMinLevelIndex, adButtonAwaitTimeInSeconds,
       levellessStarChestStarsToSkip, missionsStartLevelIndex, separateMissionsLevelStart, hiddenBaseCarrots,
       animationSkipMinLevel, useNewFunnel, starsToSpectacularWin, starsToMagnificentWin, wildCardFtueLevel,
       normal, helping, stopping, useAdCooldown, stockCut, minStockLeft, tipText, contentVersion,
       lvlDiffCurve, amazonAppID_Google, amazonInterstitialUUID_Google, amazonBannerUUID_Google,
       amazonRewardedUUID_Google, enableAmazonTesting, amazonAppID_Apple, amazonInterstitialUUID_Apple,
       amazonBannerUUID_Apple, amazonRewardedUUID_Apple)
RECORD_OF(GlobalConfigValues, ConfigurationDelta)

const std::pair<int, int>& BaseIntervalConfig::GetStartPoint(int value) const {
  const std::pair<int, int>* found = nullptr;
  for (const auto& row : minLvlToInterval) {
    if (row.first <= value) found = &row;
  }
  return found && found->second != 0 ? *found : *minLvlToInterval.begin();
}

bool BaseIntervalConfig::IsFeatureLvl(int lvl, std::optional<int> crownRunStartLvl) const {
  if (!crownRunStartLvl && Contains(fixedValues, lvl)) return true;
  if (minLvlToInterval.empty()) return false;
  const auto [min, interval] = GetStartPoint(crownRunStartLvl.value_or(lvl));
  if (crownRunStartLvl) return lvl >= 1 && interval != 0 && lvl % interval == 0;
  if (lvl < min) return false;
  return interval == 0 ? lvl == min : (std::int64_t{lvl} - min) % interval == 0;
}

std::optional<std::vector<int>> BaseIntervalConfig::LevelsWithFeature(
    int startLvl, int count, std::optional<int> crownRunStartLvl) const {
  if (minLvlToInterval.empty()) return std::nullopt;
  std::vector<int> levels;
  for (int i = 0; i <= count; ++i) {
    if (IsFeatureLvl(startLvl + i, crownRunStartLvl)) levels.push_back(startLvl + i);
  }
  return levels;
}

std::optional<int> BaseIntervalConfig::IntervalFor(int lvl) const {
  if (minLvlToInterval.empty()) return std::nullopt;
  return minLvlToInterval.size() == 1 ? minLvlToInterval.begin()->second : GetStartPoint(lvl).second;
}

std::optional<int> BaseIntervalConfig::GetMinLvl() const {
  return minLvlToInterval.empty() ? std::nullopt : std::optional(minLvlToInterval.begin()->first);
}

}  // namespace Quorvel
