#pragma once

#include "backend/records/ReferralRecords.h"

namespace Quorvel {

struct ReferralSetting;

// The rules of invitations, measured against what the servers know of the player. Without rules nothing is
// paid and nobody can be invited; without data the player has no code and no friends.
struct ReferralConfig {
  std::optional<ReferralSystem> system;
  std::optional<ReferralData> data;

  int GetMaxLevelToBeReferred() const { return system ? system->maxLevelToBeReferred : -1; }
  ReferralState CalculateCurrentReferralState() const;        // of the player himself
  std::string GetReferredStateId(ReferralState state) const;  // "completedLevel9"
  std::string GetDescription() const;  // what friends have to do for the player's rewards
  // "Win level 10"; "" where a state has no condition.
  std::string GetConditionString(ReferralState state) const;
  std::string GetConditionFulfilledString(ReferralState state) const;

  using ReferredReward = std::pair<ReferralState, ReferralSystem::ReferredState>;
  std::vector<ReferredReward> GetAvailableReferredRewards() const;                // those with gold
  std::vector<ReferralSystem::ReferrerReward> GetOrderedReferrerRewards() const;  // least gold first
  const ReferralReward* GetPossibleEndlessReward(ReferralState state) const;

  std::optional<std::string> GetReferralId() const;
  bool GetIsReferred() const;
  std::optional<std::string> GetReferrerName() const;  // escaped
  int GetReferredCount(ReferralState state) const;     // players who have reached at least that

  // --- What can be claimed. Claiming marks and pays in one call, and gives what was paid: none when there
  // was nothing to claim. ---
  bool HasClaimed(const ReferredReward& reward, const ReferralSetting& claims) const;
  bool HasClaimed(const ReferralSystem::ReferrerReward& tier, const ReferralSetting& claims) const;
  bool CanClaim(const ReferredReward& reward, const ReferralSetting& claims) const;
  bool CanClaim(const ReferralSystem::ReferrerReward& tier, const ReferralSetting& claims) const;
  int CountEndlessClaims(ReferralState state, const ReferralSetting& claims) const;
  std::optional<ReferralReward> Claim(const ReferredReward& reward, ReferralSetting& claims) const;
  std::optional<ReferralReward> Claim(const ReferralSystem::ReferrerReward& tier,
                                      ReferralSetting& claims) const;
  std::optional<ReferralReward> ClaimEndless(ReferralState state, ReferralSetting& claims) const;

 private:
  std::string ConditionText(const char* term, ReferralState state) const;
};

}  // namespace Quorvel
