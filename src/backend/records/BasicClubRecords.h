#pragma once

#include <string>
#include <vector>

// A club as strangers see it. What holds players stands in ClubRecords.h, as players hold their club.
namespace Quorvel {

enum class ClubRegion { NorthAmerica, SouthAmerica, WesternEurope, EasternEurope, Africa, Asia, Oceanic };
enum class ClubMemberState { unknown = -1, leader, member, coleader };
constexpr bool IsLeading(ClubMemberState state) {
  return state == ClubMemberState::leader || state == ClubMemberState::coleader;
}

// What a leader may change.
struct ClubData {
  std::string clubName;
  int clubBadgeId = 0;
  std::string clubMotto;
  bool clubIsPublic = false;  // who reaches the level joins at once; else he has to ask
  int clubMinLevelIndex = 0;  // players read it as a level number, which is one more
  ClubRegion clubRegion{};
  std::string clubLanguage;
  bool operator==(const ClubData&) const = default;
};

struct BasicClubProfile {
  std::string clubId;
  int clubMembersCount = 0;
  int clubScore = 0;
  int clubWeeklyDonations = 0, clubWeeklyLevels = 0, clubWeeklyTrophies = 0;
  int clubMaxMembers = 0;
  ClubData clubData;
  std::vector<std::string> wonLeaderboardIds;

  std::string GetId() const { return clubId; }
  bool IsMine() const;  // the player's own club; two clubs without an id count as the same one
};

// What the player looks for.
struct SearchFilter {
  std::string clubName;
  bool showFullClubs = false;
  int levelRequired = 0;  // a level number; 0 for any
  std::string countryCode;

  bool IsEmpty() const;
};

}  // namespace Quorvel
