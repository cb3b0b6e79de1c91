#pragma once

#include "backend/records/TournamentRecords.h"
#include "engine/text/Label.h"
#include "meta/players/ClubBadge.h"
#include "ui/widgets/Button.h"
#include "ui/widgets/PlayerImage.h"

// Rows that show a player: the family that lists of clubs, rankings and friends are made of. Rows are bound
// again and again; only the player's own follows his profile.
namespace Quorvel {

class UserItem : public Component {
  COMPONENT_BODY(UserItem)
 public:
  static constexpr const char* LevelLocTag = "clubmember_item_level";

  void SetUserProfile(const FacebookUserProfile& profile);
  const FacebookUserProfile& UserProfile() const { return userProfile_; }
  bool IsMine() const { return isMine_; }

 protected:
  virtual void RefreshUserProfile();
  virtual std::string NameText() const;
  virtual std::string PointsText() const;  // his crowns; rankings count something else
  virtual void OnInfoButtonTriggered() {}  // a tap on the row

  FacebookUserProfile userProfile_;
  Handle<PlayerImage> playerImage_;
  Handle<Label> nameText_, levelText_, trophiesText_;
  Handle<SceneObject> backgroundGO_;  // only on the player's own row

 private:
  bool isMine_ = false;
  Subscription profileChanged_;
};

// With its place in the list, and a medal for the first three.
class RankedUserItem : public UserItem {
  COMPONENT_BODY(RankedUserItem)
 public:
  void SetUserProfile(const FacebookUserProfile& profile, int rankIndex);  // from 0
  int RankIndex() const { return rankIndex_; }

 protected:
  void RefreshUserProfile() override;

 private:
  std::vector<SpriteRef> medals_;  // of the first places
  Handle<UiImage> rankImage_;
  Handle<Label> rankText_;
  int rankIndex_ = 0;
};

// And with his club.
class RankingUserItem : public RankedUserItem {
  COMPONENT_BODY(RankingUserItem)
 public:
  void SetFacebookUserProfile(const FacebookUserProfile& profile, int rankIndex);

 protected:
  Handle<ClubBadge> clubBadge_;
  Handle<Label> clubName_;
};

// A place of the crown run, in the chat's message about its end.
class CrownRunnerUserItem : public UserItem {
  COMPONENT_BODY(CrownRunnerUserItem)
 public:
  void SetLeagueUserProfile(const LeagueUserProfile& crownRunProfile, bool showSeparator);

 protected:
  std::string PointsText() const override;

 private:
  int score_ = 0;
  Handle<Label> rankText_;
  Handle<SceneObject> separator_;
};

// As labels may show it. The player and the members of his club may have another name by now.
std::string NameOfPlayer(const FacebookUserProfile& profile);
// A name stands in the middle of its row, unless something is written below it.
void PlaceName(Label& name, bool hasLineBelow);
// Hides both when there is no club.
void ShowClub(ClubBadge& badge, Label& name, const std::optional<BasicClubProfile>& club);
// A name under the title that its owner has won: "King Ann". Where the term has no such title, the name
// alone.
std::string WithTitle(const std::string& name, RoyalTitle title);

}  // namespace Quorvel
