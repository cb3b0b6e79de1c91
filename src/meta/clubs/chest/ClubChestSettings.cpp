#include "meta/clubs/chest/ClubChestSettings.h"

#include "analytics/AnalyticsEvents.h"
#include "analytics/records/AccountRecords.h"
#include "base/Clock.h"
#include "base/Text.h"
#include "core/Assert.h"
#include "framework/config/GameConfiguration.h"
#include "framework/settings/SettingPart.h"
#include "framework/settings/TakeOver.h"
#include "meta/clubs/chest/ClubChestMeter.h"
#include "meta/clubs/ClubSettings.h"
#include "player/Grant.h"
#include "player/Lookups.h"

namespace Quorvel {

SETTING_PART(ClubChestsSetting)

namespace {

// For the largest size that the club has reached. None below the smallest, or while its content is unknown.
std::optional<ClubChestsSetting::Reward> RewardOf(const ClubChestData& chest) {
  const std::vector<int> tiers = chest.Tiers();
  const int reached = MeterAt(tiers, chest.FinishedLevels()).Reached - 1;
  if (reached < 0) return std::nullopt;
  const OrderedMap<int, Bundle> rewards = chest.TierRewards();
  const Bundle& reward = *rewards.Find(tiers[static_cast<std::size_t>(reached)]);
  return GivesNothing(reward) ? std::nullopt : std::optional(ClubChestsSetting::Reward{reward, reached});
}

}  // namespace

// --- one chest

void ClubChestSetting::Assign(const ClubChestData& chest) {
  Id.SetValue(chest.id);
  NumericId.SetValue(chest.numericId);
  SubId.SetValue(chest.GetSubId());
  ChestId.SetValue(chest.chestId);
  StartTimestamp.SetValue(chest.startTimestamp);
  EndTimestamp.SetValue(chest.endTimestamp);
  LastestClaimTimestamp.SetValue(chest.latestClaimTimestamp);
  Target.SetValue(chest.target);
  Targets.SetValue(fmt::format("{}", fmt::join(chest.Tiers(), ",")));
  RecapHours.SetValue(chest.recapHours);
}

void ClubChestSetting::Start() {
  Report("EventStarted");
  EntryPopupShown.SetValue(true);
}
void ClubChestSetting::Step(int stepsAnimated) { Report("AnimationStep", stepsAnimated); }

void ClubChestSetting::Claim() {
  Assert::IsTrue(ShowUntilTimestamp.Value() == 0, "ShowUntilTimestamp");
  Claimed.SetValue(true);
  Report("ChestClaimed");
  StartShowCountdown();
}

void ClubChestSetting::Lose() {
  if (ShowUntilTimestamp.Value() != 0) return;
  Report("ChestLost");
  StartShowCountdown();
}

void ClubChestSetting::End() {
  Report("EventEnded");
  Reset();
}

void ClubChestSetting::StartShowCountdown() {
  ShowUntilTimestamp.SetValue(Clock::UtcNow() + std::int64_t{RecapHours.Value()} * 3'600'000);
}

void ClubChestSetting::Report(const char* action, int stepsAnimated) const {
  auto record = std::make_shared<AnalyticsClubChestData>();
  if (const auto club = Lookups::Club().ClubProfile()) record->SetClubId(club->clubId);
  record->SetId(Id.Value());
  record->SetNumericId(NumericId.Value());
  record->SetSubId(SubId.Value());
  record->SetChestId(ChestId.Value());
  record->SetClaimed(Claimed.Value());
  record->SetTarget(Target.Value());
  record->SetTargets(Targets.Value());
  record->SetAction(action);
  if (stepsAnimated > 0) record->SetStepsAnimated(stepsAnimated);
  Lookups::Analytics().FireClubChestAction(std::move(record), AnalyticsFireMode::Instant);
}

// --- the present one

const ClubChestData* ClubChestsSetting::CurrentChest() const {
  const auto club = Lookups::Club().ClubProfile();
  return club && club->singleChestData ? &*club->singleChestData : nullptr;
}

ClubChestSetting* ClubChestsSetting::CurrentChestSetting() {
  const ClubChestData* chest = CurrentChest();
  return chest && !IsBlank(chest->chestId) ? &Chests[chest->chestId] : nullptr;
}

bool ClubChestsSetting::HasChestEnded() const {
  const ClubChestData* chest = CurrentChest();
  return !chest || chest->endTimestamp < Clock::UtcNow();
}

bool ClubChestsSetting::IsChestComplete() const {
  const ClubChestData* chest = CurrentChest();
  if (!chest) return false;
  const std::vector<int> tiers = chest->Tiers();
  return chest->FinishedLevels() >= (HasChestEnded() ? tiers.front() : tiers.back());
}

// By the dates that were saved: a chest that is given another end must not come back.
bool ClubChestsSetting::IsChestActive() const {
  const ClubChestData* chest = CurrentChest();
  const ClubChestSetting* saved = chest ? SavedFor(*chest) : nullptr;
  if (!saved || IsBlank(chest->chestId) || saved->IsAbandoned.Value()) return false;
  const std::int64_t now = Clock::UtcNow(), showUntil = saved->ShowUntilTimestamp.Value();
  if (now < saved->StartTimestamp.Value() || now > saved->LastestClaimTimestamp.Value()) return false;
  if (showUntil != 0 && now > showUntil) return false;
  // New, or the one claimed last. Half the same is neither.
  return (chest->chestId == LastClaimedChestId.Value()) ==
         (chest->GetSubId() == LastClaimedChestSubId.Value());
}

bool ClubChestsSetting::IsCurrentChestClaimed() const {
  const ClubChestData* chest = CurrentChest();
  if (!chest) return false;
  const ClubChestSetting* saved = SavedFor(*chest);
  return (saved && saved->Claimed.Value()) ||
         (chest->chestId == LastClaimedChestId.Value() && chest->GetSubId() == LastClaimedChestSubId.Value());
}

bool ClubChestsSetting::IsEligibleForReward() const {
  return IsChestComplete() &&
         CurrentChest()->contributions.Contains(Lookups::Configuration()->myLinkedCognitoId);
}

bool ClubChestsSetting::CanClaimChestReward() const {
  return IsChestActive() && !IsCurrentChestClaimed() && IsEligibleForReward() && RewardOf(*CurrentChest());
}

int ClubChestsSetting::GetChestContributionsFor(const std::string& userId) const {
  const ClubChestData* chest = CurrentChest();
  return chest ? chest->LevelsOf(userId) : 0;
}

// --- its life

ClubChestsSetting::News ClubChestsSetting::TakeUpCurrentChest() {
  const ClubChestData* chest = CurrentChest();
  if (!chest || IsBlank(chest->chestId) || !Lookups::Club().ClubProfile()->allowClubChest) return News::None;
  if (LastClubChestId.Value() != chest->chestId) {
    if (ClubChestSetting* last = Chests.Find(LastClubChestId.Value())) last->End();
    LastClubChestId.SetValue(chest->chestId);
    Chests[chest->chestId].Assign(*chest);
  }
  ClubChestSetting& saved = Chests[chest->chestId];
  const std::int64_t now = Clock::UtcNow();
  if (saved.EntryPopupShown.Value() || chest->startTimestamp >= now || now >= chest->endTimestamp)
    return News::None;
  saved.Start();
  return News::Begins;
}

std::optional<ClubChestsSetting::Reward> ClubChestsSetting::ClaimCurrentChest() {
  if (!CanClaimChestReward()) return std::nullopt;
  const ClubChestData chest = *CurrentChest();  // the servers may answer meanwhile
  const Reward reward = *RewardOf(chest);
  const auto mark = [&] {
    Chests[chest.chestId].Claim();
    LastClaimedChestId.SetValue(chest.chestId);
    LastClaimedChestSubId.SetValue(chest.GetSubId());
  };
  auto paid = GrantOnce([this] { return CanClaimChestReward(); }, mark, reward.Paid, "ClubChestClaimed",
                        "ClubEvents");
  if (!paid) return std::nullopt;
  return Reward{std::move(*paid), reward.Tier};
}

void ClubChestsSetting::TransitionSettings(const ClubSettings& older) {
  if (AreSettingsTransitioned.Value()) return;
  older.ClaimedClubChests.ForEach([this](const std::string& id, const Setting<bool>& claimed) {
    Chests[id].Claimed.SetValue(claimed.Value());
  });
  TakeOver(LastClaimedChestId, older.LastClaimedChestId);
  TakeOver(LastClubChestId, older.LastClubChestId);
  AreSettingsTransitioned.SetValue(true);
}

}  // namespace Quorvel
