#pragma once

#include "core/types/Bundle.h"

namespace Quorvel {

// A chest that a club fills together, as the servers keep it: each level that a member wins counts. All times
// are UTC milliseconds.
struct ClubChestData {
  std::string id, subId, chestId;
  int numericId = 0;
  std::int64_t startTimestamp = 0, endTimestamp = 0;
  std::int64_t latestClaimTimestamp = 0;         // it can be seen and claimed until then
  int recapHours = 0;                            // that it can still be seen after the claim
  OrderedMap<std::string, int> contributions;    // levels, by member
  OrderedMap<int, Bundle> rewardTiersPerPlayer;  // by the levels that each size wants, from the smallest
  int target = 0;                                // older chests have one size
  Bundle rewardPerPlayer;

  OrderedMap<int, Bundle> TierRewards() const;
  std::vector<int> Tiers() const;
  std::string GetSubId() const;
  int FinishedLevels() const;
  int LevelsOf(const std::string& userId) const;  // his part of them
};

}  // namespace Quorvel
