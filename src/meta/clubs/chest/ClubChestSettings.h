#pragma once

#include "framework/settings/SettingCollections.h"
#include "meta/clubs/chest/ClubChestData.h"

namespace Quorvel {

struct ClubSettings;

// What the player did with one chest of his club, beside its dates as they were when it was taken up.
struct ClubChestSetting : Setting<> {
  using Setting::Setting;

  Setting<std::string> Id{this, Sync::Yes, "id"};
  Setting<int> NumericId{this, Sync::Yes, "numericId", -1};
  Setting<std::string> SubId{this, Sync::Yes, "subId"}, ChestId{this, Sync::Yes, "chestId"};
  Setting<std::int64_t> StartTimestamp{this, Sync::Yes, "startTimestamp"},
      EndTimestamp{this, Sync::Yes, "endTimestamp"},
      LastestClaimTimestamp{this, Sync::Yes, "lastestClaimTimestamp"};
  Setting<int> Target{this, Sync::Yes, "target"};
  Setting<std::string> Targets{this, Sync::Yes, "targets"};   // "10,25,50"
  Setting<bool> IsAbandoned{this, Sync::Yes, "isAbandoned"};  // he left the club while it ran
  Setting<bool> Claimed{this, Sync::Yes, "claimed"};
  Setting<bool> EntryPopupShown{this, Sync::Yes, "entryPopupShown"};
  Setting<std::int64_t> ShowUntilTimestamp{this, Sync::Yes, "showUntilTimestamp"};  // once claimed or lost
  Setting<int> RecapHours{this, Sync::Yes, "recapHours"};
  Setting<int> LastSeenProgress{this, Sync::Yes, "lastSeenProgress"};  // levels of the club

  void Assign(const ClubChestData& chest);
  // What happened, as it is reported.
  void Start();
  void Step(int stepsAnimated);
  void Claim();
  void Lose();  // once
  void End();   // forgets all

 private:
  void StartShowCountdown();
  void Report(const char* action, int stepsAnimated = 0) const;
};

// The player's side of the club's chests, and the rules of the present one. Nobody keeps its record: the
// servers send another with each answer.
struct ClubChestsSetting : Setting<> {
  using Setting::Setting;

  SettingsDict<ClubChestSetting> Chests{this, Sync::Yes, "chests"};
  Setting<std::string> LastClaimedChestId{this, Sync::Yes, "lastClaimedChestId"},
      LastClaimedChestSubId{this, Sync::Yes, "lastClaimedChestSubId"};
  Setting<std::string> LastClubChestId{this, Sync::Yes, "lastClubChestId"};  // taken up last
  Setting<bool> AreSettingsTransitioned{this, Sync::Yes, "areSettingsTransitioned"};

  const ClubChestData* CurrentChest() const;  // none outside a club, and between two chests
  bool HasChest() const { return CurrentChest() != nullptr; }
  ClubChestSetting* CurrentChestSetting();  // none without a chest that has an id

  bool HasChestEnded() const;
  bool IsChestComplete() const;  // all sizes; after its time the smallest one is enough
  bool IsChestActive() const;    // it can be seen
  bool IsCurrentChestClaimed() const;
  bool IsEligibleForReward() const;  // the player has helped
  bool CanClaimChestReward() const;
  int GetChestContributionsFor(const std::string& userId) const;

  // Looks whether there is another chest than last time, and whether it begins.
  enum class News { None, Begins };
  News TakeUpCurrentChest();
  // Once, for the largest size that the club has reached. None when there is nothing to claim.
  struct Reward {
    Bundle Paid;
    int Tier;  // from 0
  };
  std::optional<Reward> ClaimCurrentChest();
  void TransitionSettings(const ClubSettings& older);  // from records of older versions, once

 private:
  const ClubChestSetting* SavedFor(const ClubChestData& chest) const { return Chests.Find(chest.chestId); }
};

}  // namespace Quorvel
