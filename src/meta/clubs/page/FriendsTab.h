#pragma once

#include "meta/clubs/page/Tab.h"
#include "meta/players/UserItem.h"
#include "ui/widgets/ScrollView.h"
#include "ui/widgets/YieldButton.h"

namespace Quorvel {

class FBUser;

// The player among his friends of the social network.
class FriendsTab : public Tab {
  COMPONENT_BODY(FriendsTab)
 public:
  void Show() override;

 protected:
  void OnWake() override;

 private:
  void OnFriendsUpdated(std::vector<FBUser*> changedFriends);
  void RebuildView();
  static Routine Connect(Handle<FriendsTab> self);

  Handle<ScrollView> scrollView_;
  TemplateRef friendItemTemplate_;
  Handle<YieldButton> connectButton_;
  Handle<SceneObject> loadingIndicator_, noFriendsGO_;

  std::vector<FacebookUserProfile> friends_;
  ScrollView::Rows rows_;
  Subscription friendsUpdated_;
};

// Everybody is shown under the name that he has there.
class FacebookFriendItem : public RankingUserItem {
  COMPONENT_BODY(FacebookFriendItem)
  std::string NameText() const override;
};

}  // namespace Quorvel
