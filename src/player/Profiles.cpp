#include "player/Profiles.h"

#include "backend/logins/FBHandler.h"
#include "backend/records/ClubRecords.h"
#include "base/Types.h"
#include "core/services/Localization.h"
#include "framework/config/GameConfiguration.h"
#include "framework/DataFramework.h"
#include "meta/tournaments/TournamentsSetting.h"
#include "player/Lookups.h"
#include "player/Player.h"
#include "player/ProfileSettings.h"
#include "player/UserProgress.h"
#include "player/UserSettings.h"

namespace Quorvel {

RECORD(UserClubProfile, id, name, memberState)
RECORD(BaseProfile, name, frameId, sharedLeagues, avatarId, updateTimestamp)
RECORD_OF(UserProfile, BaseProfile, userId, levelIndex, stars, trophies, wonLeaderboardIds)
RECORD(FacebookUserProfile::FacebookUserInformation, id, name)
RECORD_OF(FacebookUserProfile, UserProfile, facebook, clubProfile)

std::string BaseProfile::GetGuestString() { return Translate(GuestLocTag); }

std::optional<int> BaseProfile::LeagueId() const {
  const int* league = sharedLeagues.Find(SharedLeagues::UserLeagues);
  return league ? std::optional(*league) : std::nullopt;
}

std::string BaseProfile::GetEscapedName() const { return UnescapeName(name); }
bool BaseProfile::IsDefault() const {
  const std::string unnamed = ProfileSettings().UserName.DefaultValue();  // in every language
  const bool isGuest = name == unnamed || name == GetGuestString();
  return isGuest && avatarId == 0 && frameId == 0;
}

void UserProfile::FillAbsentProfile(const UserClubProfile& userClubProfile) {
  BaseProfile::FillAbsentProfile(userClubProfile);
  userId = userClubProfile.id;
}

bool UserProfile::IsMine() const {
  const auto config = Lookups::Configuration();
  return config && userId == config->myLinkedCognitoId;
}

std::string FacebookUserProfile::GetFacebookName() const {
  return facebook && !facebook->name.empty() ? UnescapeName(facebook->name) : GetEscapedName();
}

void FillMyBaseProfile(BaseProfile& profile) {
  const ProfileSettings& mine = Lookups::Settings().Profile;
  profile.name = mine.UserName.Value();
  profile.frameId = mine.BorderSpriteId.Value();
  profile.sharedLeagues = mine.SharedLeaguesFrames.ParsedValue();
  profile.avatarId = mine.PictureSpriteId.Value();
}

void FillMyUserProfile(UserProfile& profile) {
  FillMyBaseProfile(profile);
  profile.levelIndex = Lookups::Progress().LevelIndex();
  profile.stars = Lookups::Progress().Stars.Value();
  profile.trophies = Lookups::Progress().Tournaments->GetCrownRunScore();
  if (const auto config = Lookups::Configuration()) {
    profile.userId = config->myLinkedCognitoId;
    profile.wonLeaderboardIds = config->wonLeaderboardIds;
  }
}

void FillMyFacebookUserProfile(FacebookUserProfile& profile) {
  FillMyUserProfile(profile);
  FacebookUserProfile::FacebookUserInformation me;
  me.id = Lookups::Player().LoginIdOf(ThirdPartyLoginTypes::Facebook).value_or("");
  if (!me.id.empty() && DataFramework::IsNotNull())
    me.name = DataFramework::Instance()->FBHandler().Me().FirstName();
  profile.facebook = std::move(me);
  const auto config = Lookups::Configuration();
  if (config && config->clubProfile) profile.clubProfile = *config->clubProfile;
}

}  // namespace Quorvel
