#pragma once

#include <functional>
#include <unordered_map>
#include <unordered_set>

#include "backend/records/ClubRecords.h"
#include "base/Clock.h"
#include "framework/settings/JsonSetting.h"
#include "framework/settings/SettingCollections.h"
#include "framework/settings/SettingPart.h"

namespace Quorvel {

struct ClubChestsSetting;
template <class... Result>
struct LambdaHandlers;

// The one door to the player's club. The club itself comes from the servers and isn't saved: it stands in the
// configuration. FetchClub brings their news, HandleNewUsersClub what the player himself has changed.
struct ClubSettings : Setting<> {
  using Setting::Setting;

  static constexpr const char *UnknownNameLocTag = "message_name_unknown",
                              *MinLvlNotReachedLocTag = "clubs_minLvlNotReached",
                              *MinUnlockLevelTag = "clubs_minLevelUnlock",
                              *ClubJoinAlreadyOnClub = "club_join_alreadyOnClub";
  static constexpr int CooldownSecondsUntilNextRequest = 5;

  // A step or an end of the dice board that the club shall hear of. The chat posts it.
  struct BoardGameMessageSettings : Setting<> {
    using Setting::Setting;
    Setting<std::int64_t> TimeStamp{this, Sync::Yes, "timeStamp"};
    Setting<std::string> EventId{this, Sync::Yes, "id"};
    Setting<int> MessageType{this, Sync::Yes, "messageType"};  // a ClubSystemChatMessageType
    Setting<int> CompletedChapter{this, Sync::Yes, "completedChapter"};
    Setting<std::string> Message{this, Sync::Yes, "message"};
  };

  Setting<std::int64_t> LastMessageSeenTimestamp{this, Sync::No, "lastMessageSeenTimestamp"};
  Setting<bool> WasInClub{this, Sync::No, "wasInClub"};  // before the latest change of the club
  SettingPart<ClubChestsSetting> ClubChests{this, Sync::Yes, "clubChests"};
  // Older records of the club chest.
  Setting<std::string> LastClubChestId{this, Sync::Yes, "lastClubChestId"},
      LastClaimedChestId{this, Sync::Yes, "lastClaimedChestId"};
  SettingsDict<Setting<bool>> ClaimedClubChests{this, Sync::Yes, "claimedClubChests"};
  SettingsDict<BoardGameMessageSettings> BoardGameMessages{this, Sync::Yes, "boardGameMessageSettings"};
  // What he did for others while no answer has said yet whether it counts. ClubDeeds pays it.
  JsonSetting<std::vector<std::string>> OpenDeeds{this, Sync::Yes, "openDeeds"};

  Event<> ClubInfoUpdated;                              // the club was replaced, also by the same one
  Event<bool> OnJoinProcessEndedEvent;                  // an attempt to join has ended, and whether well
  Event<std::string> JoinRequestSent;                   // to that club
  std::unordered_set<std::string> AlreadyDonatedItems;  // requests that the player helped since the start
  std::unordered_set<std::string> DeedsUnderWay;        // of OpenDeeds; their answers can still come

  bool HasClubsAccess() const { return IsOverMinClubLevel(); }
  bool IsOverMinClubLevel() const;
  bool IsInClub() const { return ClubProfile() != nullptr; }
  std::shared_ptr<PrivateClubProfile> ClubProfile() const;

  // The members by their id at the servers. Until the club changes.
  const std::unordered_map<std::string, ClubMemberProfile*>& ClubMembers() const;
  ClubMemberProfile* FindMember(const std::string& userId) const;
  ClubMemberState GetMyUserRole() const;  // unknown for somebody who is no member
  // As people read it. Texts of others: see WithoutTags.
  std::string GetUserName(const std::string& cognitoId, const std::string& fallbackName) const;
  std::string GetUserName(const UserClubProfile& user) const { return GetUserName(user.id, user.name); }

  // Another one has written it, and the player hasn't seen it yet.
  bool IsNewMessage(const ClubChatMessage& message) const;

  // Asks the servers, at most once in 5 seconds for all callers. `afterAction` also hears that it didn't.
  using Refreshed = std::function<void(const std::shared_ptr<PrivateClubProfile>& profile, bool succeeded)>;
  void GetUpdatedClubInformation(Refreshed afterAction);
  // The same without a limit. When the handlers are called, the club has been taken over.
  void FetchClub(LambdaHandlers<const std::shared_ptr<PrivateClubProfile>&> handlers);
  bool IsFetching() const { return fetch_ != nullptr; }  // then FetchClub waits for that answer
  // After each change that the player himself has made; none: he is in no club. Screens change in this call,
  // so finish your own work first.
  void HandleNewUsersClub(std::shared_ptr<PrivateClubProfile> usersClub);

  void SaveBoardGameMessageData(const std::string& message, ClubSystemChatMessageType messageType,
                                const std::string& eventId, int completedChapter);

 private:
  struct Fetch;

  void AskForClub();
  void TakeOver(std::shared_ptr<PrivateClubProfile> usersClub);

  mutable std::unordered_map<std::string, ClubMemberProfile*> clubMembers_;
  mutable std::shared_ptr<PrivateClubProfile> membersOf_;  // whose members those are
  NotBefore nextAvailableUpdate_;
  std::shared_ptr<Fetch> fetch_;  // while one is under way
  int ownChanges_ = 0;            // of the club, by the player
};

}  // namespace Quorvel
