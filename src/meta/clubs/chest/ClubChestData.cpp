#include "meta/clubs/chest/ClubChestData.h"

#include "base/Records.h"
#include "core/extension/DateTimeExtension.h"

namespace Quorvel {

RECORD(ClubChestData, id, subId, chestId, numericId, startTimestamp, endTimestamp, latestClaimTimestamp,
       recapHours, contributions, rewardTiersPerPlayer, target, rewardPerPlayer)

OrderedMap<int, Bundle> ClubChestData::TierRewards() const {
  if (!rewardTiersPerPlayer.empty()) return rewardTiersPerPlayer;
  OrderedMap<int, Bundle> only;
  only[target] = rewardPerPlayer;
  return only;
}

std::vector<int> ClubChestData::Tiers() const {
  if (rewardTiersPerPlayer.empty()) return {target};
  std::vector<int> tiers;
  for (const auto& [levels, reward] : rewardTiersPerPlayer) tiers.push_back(levels);
  return tiers;
}

std::string ClubChestData::GetSubId() const {
  if (!subId.empty()) return subId;
  std::string digits = Extension::ToAnalyticsDateString(  // "2024-03-05 07:..."
      Extension::ToValidDateTime(startTimestamp).value_or(DateTime()));
  std::erase_if(digits, [](char c) { return c < '0' || c > '9'; });
  return "ClubChest_" + digits.substr(0, std::string_view("yyyyMMddHH").size());
}

int ClubChestData::FinishedLevels() const {
  int sum = 0;
  for (const auto& [member, levels] : contributions) sum += std::max(levels, 0);
  return sum;
}

int ClubChestData::LevelsOf(const std::string& userId) const {
  const int* levels = contributions.Find(userId);
  return levels ? *levels : 0;
}

}  // namespace Quorvel
