#pragma once

#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "backend/records/BasicClubRecords.h"
#include "core/types/Tournaments.h"

// How players are shown to one another and travel to and from the server.
namespace Quorvel {

// A member of a club in the club's own list.
struct UserClubProfile {
  std::string id, name;
  ClubMemberState memberState{};
};

struct BaseProfile {
  virtual ~BaseProfile() = default;

  static constexpr std::string_view GuestLocTag = "profile_guest";
  static std::string GetGuestString();

  std::string name;  // escaped, as it is stored
  int frameId = 0;
  OrderedMap<SharedLeagues, int> sharedLeagues;  // frames won in leagues
  int avatarId = 0;                              // -1 is the picture of the player's outside account
  std::int64_t updateTimestamp = 0;              // by the server

  std::optional<int> LeagueId() const;
  std::string GetEscapedName() const;  // as people read it
  bool IsDefault() const;              // the player has chosen nothing yet
  // What remains of a member who has left the club.
  virtual void FillAbsentProfile(const UserClubProfile& userClubProfile) { name = userClubProfile.name; }
};

struct UserProfile : BaseProfile {
  std::string userId;  // at the server
  int levelIndex = 0;
  int stars = 0;
  int trophies = 0;
  std::vector<std::string> wonLeaderboardIds;

  void FillAbsentProfile(const UserClubProfile& userClubProfile) override;
  virtual std::string GetId() const { return userId; }
  virtual bool IsMine() const;
};

struct FacebookUserProfile : UserProfile {
  struct FacebookUserInformation {
    std::string id, name;
  };
  std::optional<FacebookUserInformation> facebook;
  std::optional<BasicClubProfile> clubProfile;

  std::string GetFacebookName() const;
};

// The player himself, as any of these.
void FillMyBaseProfile(BaseProfile& profile);
void FillMyUserProfile(UserProfile& profile);
void FillMyFacebookUserProfile(FacebookUserProfile& profile);
template <std::derived_from<BaseProfile> T = BaseProfile>
T GetMyBaseProfile() {
  T profile;
  FillMyBaseProfile(profile);
  return profile;
}
template <std::derived_from<UserProfile> T = UserProfile>
T GetMyUserProfile() {
  T profile;
  FillMyUserProfile(profile);
  return profile;
}
template <std::derived_from<FacebookUserProfile> T = FacebookUserProfile>
T GetMyFacebookUserProfile() {
  T profile;
  FillMyFacebookUserProfile(profile);
  return profile;
}

// What stands for a member who has left the club.
template <std::derived_from<BaseProfile> T>
struct UserFactory {
  static T GetAbsentUserProfile(const UserClubProfile& member) {
    T profile;
    profile.FillAbsentProfile(member);
    return profile;
  }
};

}  // namespace Quorvel
