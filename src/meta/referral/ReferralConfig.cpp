/*
 * Works out how far invitations have come and what can be claimed for them. The rules in system
 * are measured against the referrer and referees in data, while the ReferralSetting that a caller
 * passes in remembers what was paid. Claimed tiers and endless rewards share one count of paid
 * friends for each state, so the endless reward leaves out friends whom a claimed tier has
 * covered.
 */
#include "meta/referral/ReferralConfig.h"

#include "base/Text.h"
#include "base/Types.h"
#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "framework/settings/SettingPart.h"
#include "meta/referral/ReferralSetting.h"
#include "player/Grant.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"

namespace Quorvel {

ENUM(ReferralState, all, none, installed, completedLevel, installedOrCompletedLevel)
RECORD(ReferralSystem::ReferredState, minLevel, reward)
RECORD(ReferralSystem::ReferrerReward, requiredState, requiredAmount, reward)
RECORD(ReferralSystem, maxLevelToBeReferred, referredStates, referrerRewards, referrerEndlessRewards)
RECORD(ReferralData::Referrer, id, cognitoId, userName)
RECORD(ReferralData::Referee, id, cognitoId, state)
RECORD(ReferralData, id, referrer, referees)
RECORD(ReferralConfig, system, data)

SETTING_PART(ReferralSetting)

namespace {

// Three friends who have completed the level give "completedLevel_3". The claim is saved under
// this key, so a tier whose amount is changed counts as not claimed.
std::string KeyOf(const ReferralSystem::ReferrerReward& tier) {
  return fmt::format("{}_{}", NameOf(tier.requiredState), tier.requiredAmount);
}

// Find leaves the saved claims untouched, and a missing entry reads as false or 0, which means
// that nothing was claimed yet.
template <class T>
T ValueIn(const SettingsDict<Setting<T>>& dict, std::string_view key) {
  const Setting<T>* entry = dict.Find(key);
  return entry ? entry->Value() : T();
}

// Friends who were paid for stay paid for, in whatever order the tiers are claimed.
void CountAsPaid(ReferralSetting& claims, ReferralState state, int count) {
  // When a tier of 10 is claimed before one of 3, the larger value keeps the count at 10. Writing
  // 3 over it would let ClaimEndless pay for seven friends again.
  Setting<int>& paid = claims.ClaimedEndlessReferrerRewards[NameOf(state)];
  paid.SetValue(std::max(paid.Value(), count));
}

}  // namespace

ReferralState ReferralConfig::CalculateCurrentReferralState() const {
  ReferralState reached{};
  if (!system) return reached;
  const int level = Lookups::Progress().LevelIndex();
  for (const auto& [state, entry] : system->referredStates) {
    // minLevel is an index from 0 and has to be behind the player: 9 holds from LevelIndex 10 on.
    // A state without a level holds at once, and several states add up as flags.
    if (!entry.minLevel || *entry.minLevel < level) reached = reached | state;
  }
  return reached;
}

std::string ReferralConfig::GetReferredStateId(ReferralState state) const {
  const auto* entry = system ? system->referredStates.Find(state) : nullptr;
  // The level is part of the key under which a claim is saved, so moving minLevel from 9 to 14
  // opens that reward again.
  return entry && entry->minLevel ? fmt::format("{}{}", NameOf(state), *entry->minLevel)
                                  : std::string(NameOf(state));
}

std::string ReferralConfig::ConditionText(const char* term, ReferralState state) const {
  const auto* entry = system ? system->referredStates.Find(state) : nullptr;
  if (!entry || state != ReferralState::completedLevel) return {};
  // Players read levels counted from 1, so a minLevel of 9 is shown as 10.
  return Extension::FormatWith(Translate(term), entry->minLevel.value_or(0) + 1);
}
std::string ReferralConfig::GetDescription() const {
  return ConditionText("pu_referralSystem_description", ReferralState::completedLevel);
}
std::string ReferralConfig::GetConditionString(ReferralState state) const {
  return ConditionText("referral_completedLevel_condition", state);
}
std::string ReferralConfig::GetConditionFulfilledString(ReferralState state) const {
  return ConditionText("referral_completedLevel_conditionFulfilled", state);
}

std::vector<ReferralConfig::ReferredReward> ReferralConfig::GetAvailableReferredRewards() const {
  std::vector<ReferredReward> rewards;
  if (!system) return rewards;
  for (const auto& [state, entry] : system->referredStates) {
    if (GoldOf(entry.reward) > 0) rewards.emplace_back(state, entry);
  }
  return rewards;
}

std::vector<ReferralSystem::ReferrerReward> ReferralConfig::GetOrderedReferrerRewards() const {
  if (!system) return {};
  auto tiers = system->referrerRewards;
  // Sorts a copy and leaves the rules as they are; tiers with equal gold keep their configured
  // order.
  std::ranges::stable_sort(tiers, {}, [](const auto& tier) { return GoldOf(tier.reward); });
  return tiers;
}

const ReferralReward* ReferralConfig::GetPossibleEndlessReward(ReferralState state) const {
  // Points into system, so it must not be kept beyond a change of the rules.
  return system ? system->referrerEndlessRewards.Find(state) : nullptr;
}

std::optional<std::string> ReferralConfig::GetReferralId() const {
  return data && !IsBlank(data->id) ? std::optional(data->id) : std::nullopt;
}
bool ReferralConfig::GetIsReferred() const { return data && data->referrer && !IsBlank(data->referrer->id); }
std::optional<std::string> ReferralConfig::GetReferrerName() const {
  return data && data->referrer && !data->referrer->userName.empty() ? std::optional(data->referrer->userName)
                                                                     : std::nullopt;
}
int ReferralConfig::GetReferredCount(ReferralState state) const {
  if (!data) return 0;
  return static_cast<int>(std::ranges::count_if(
      data->referees, [state](const auto& referee) { return Includes(referee.state, state); }));
}

bool ReferralConfig::HasClaimed(const ReferredReward& reward, const ReferralSetting& claims) const {
  return ValueIn(claims.ClaimedReferredRewards, GetReferredStateId(reward.first));
}
bool ReferralConfig::HasClaimed(const ReferralSystem::ReferrerReward& tier,
                                const ReferralSetting& claims) const {
  return ValueIn(claims.ClaimedReferrerRewards, KeyOf(tier));
}
bool ReferralConfig::CanClaim(const ReferredReward& reward, const ReferralSetting& claims) const {
  return GetIsReferred() && Includes(CalculateCurrentReferralState(), reward.first) &&
         !HasClaimed(reward, claims);
}
bool ReferralConfig::CanClaim(const ReferralSystem::ReferrerReward& tier,
                              const ReferralSetting& claims) const {
  return GetReferredCount(tier.requiredState) >= tier.requiredAmount && !HasClaimed(tier, claims);
}
int ReferralConfig::CountEndlessClaims(ReferralState state, const ReferralSetting& claims) const {
  if (!GetPossibleEndlessReward(state)) return 0;
  // With 12 friends and 10 paid, 2 are left. Without data the friends read 0 while the paid count
  // stays at 10, and the lower bound turns -10 into 0.
  return std::max(0, GetReferredCount(state) - ValueIn(claims.ClaimedEndlessReferrerRewards, NameOf(state)));
}

std::optional<ReferralReward> ReferralConfig::Claim(const ReferredReward& reward,
                                                    ReferralSetting& claims) const {
  const auto isOpen = [&] { return CanClaim(reward, claims); };
  const auto mark = [&] { claims.ClaimedReferredRewards[GetReferredStateId(reward.first)].SetValue(true); };
  const auto pay = [&] { Grant(reward.second.reward, "ReferredReward", "Referral"); };
  return PayOnce(isOpen, mark, pay) ? std::optional(reward.second.reward) : std::nullopt;
}

std::optional<ReferralReward> ReferralConfig::Claim(const ReferralSystem::ReferrerReward& tier,
                                                    ReferralSetting& claims) const {
  const auto isOpen = [&] { return CanClaim(tier, claims); };
  const auto mark = [&] {
    claims.ClaimedReferrerRewards[KeyOf(tier)].SetValue(true);
    // Once a tier of 10 is claimed, the endless reward of the same state begins with the eleventh
    // friend.
    CountAsPaid(claims, tier.requiredState, tier.requiredAmount);
  };
  const auto pay = [&] { Grant(tier.reward, "ReferrerReward", "Referral"); };
  return PayOnce(isOpen, mark, pay) ? std::optional(tier.reward) : std::nullopt;
}

std::optional<ReferralReward> ReferralConfig::ClaimEndless(ReferralState state,
                                                           ReferralSetting& claims) const {
  const int count = CountEndlessClaims(state, claims);
  if (count == 0) return std::nullopt;
  // A count above 0 proves that the reward exists, so the pointer is not null. The copy keeps the
  // rules intact: two claims of 50 gold make 100 here, and the configured 50 stays.
  ReferralReward goods = *GetPossibleEndlessReward(state);
  for (auto& [good, amount] : goods) amount *= count;
  // Marked before the grant, so another call finds nothing left to pay for these friends.
  CountAsPaid(claims, state, GetReferredCount(state));
  Grant(goods, "ReferrerReward", "Referral");
  return goods;
}

}  // namespace Quorvel
