#pragma once

#include "backend/records/ClubRecords.h"
#include "engine/text/Label.h"
#include "meta/players/ClubBadge.h"
#include "ui/widgets/YieldButton.h"

// Rows that show a club. A tap on one opens what is known of it.
namespace Quorvel {

class ClubRow : public Component {
  COMPONENT_BODY(ClubRow)
 public:
  void OnInfoButtonPressed();

 protected:
  void Show(const BasicClubProfile& clubProfile);  // badge, name and "12/50"

  BasicClubProfile clubProfile_;
  Handle<ClubBadge> clubBadge_;
  Handle<Label> nameText_, membersText_;
};

// A club that the player may join. Once it has his request it is locked until the list is bound anew.
class JoinClubItem : public ClubRow {
  COMPONENT_BODY(JoinClubItem)
 public:
  std::function<void()> JoinPressed;
  std::function<void(bool isMember)> JoinProcessEnded;

  void SetClubProfile(const BasicClubProfile& clubProfile);
  void SetCanJoinClub(bool canJoinClub);

 protected:
  void OnWake() override;

 private:
  Handle<Label> donationsText_, requiredLevelText_;
  Handle<YieldButton> joinButton_;
  Handle<UiControl> infoButton_;
  bool isAsked_ = false;
  Subscription joinRequestSent_;
};

// A place in the ranking of clubs.
class ClubItem : public ClubRow {
  COMPONENT_BODY(ClubItem)
 public:
  void SetClubProfile(const BasicClubProfile& clubProfile, int rankIndex);  // from 0

 private:
  std::vector<SpriteRef> medals_;  // of the first places
  Handle<UiImage> rankImage_;
  Handle<Label> rankText_, scoreText_;
  Handle<SceneObject> backgroundGO_;  // only on the player's own club
};

// The head of whatever shows one club.
class ClubInfoItem : public ClubRow {
  COMPONENT_BODY(ClubInfoItem)
 public:
  enum class Line { None, Score, Online };
  void SetClubProfile(const BasicClubProfile& clubProfile, Line line, bool showInfoButton);
  void SetClubProfile(const PublicClubProfile& clubProfile, Line line, bool showInfoButton);

  static bool IsOnline(const ClubMemberProfile& member);  // now, or some minutes ago

 private:
  Handle<Label> lineText_;
  Handle<SceneObject> infoButton_;
};

// "Members: 12"
std::string WithTerm(const char* term, const std::string& value);
std::string WithTerm(const char* term, int value);
// "Join" or "Ask"
std::string JoinText(const ClubData& club);

}  // namespace Quorvel
