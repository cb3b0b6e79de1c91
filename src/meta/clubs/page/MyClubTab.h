/*
 * Keeps two lists behind one toggle, each with its own scroll view, row template and set of rows.
 * What lasts between rebuilds is the sort order, the member whose tools are open and whether a
 * refresh is under way.
 */
#pragma once

#include "engine/text/Label.h"
#include "meta/clubs/page/Tab.h"
#include "ui/widgets/Button.h"
#include "ui/widgets/Indicator.h"
#include "ui/widgets/ScrollView.h"

namespace Quorvel {

class ClubInfoItem;

// The members of the player's club, and for its leaders who wants to join.
class MyClubTab : public Tab {
  COMPONENT_BODY(MyClubTab)
 public:
  void Show() override;
  void OnSortByButtonClicked();

 protected:
  void OnWake() override;

 private:
  void SetView(bool showInviteRequests);
  void RebuildView();
  void ShowMembers();
  void ShowInviteRequests();
  void OnAdminButtonSelected(const std::string& userId);
  void GetUpdatedClubProfile();

  Handle<ClubInfoItem> myClubItem_;
  Handle<ScrollView> myClubScrollView_, joinRequestsScrollView_;
  TemplateRef clubMemberItemTemplate_, inviteRequestItemTemplate_;
  Handle<UiToggle> showInviteRequestsToggle_;
  Handle<Indicator> joinRequestsIndicator_;
  Handle<UiControl> sortByButton_;
  Handle<Label> sortByText_;
  Handle<SceneObject> loadingSpinner_, noJoinRequestsGO_;

  ScrollView::Rows members_, requests_;
  // An index into MemberOrders(), which OnSortByButtonClicked keeps below its size.
  std::size_t currentSelectedSortOption_ = 0;
  std::string adminOf_;  // whose tools are open
  // True from the sending of a refresh until its callback; calls in between send nothing.
  bool waitingForLambdaAnswer_ = false;
  Subscription clubChanged_;
};

}  // namespace Quorvel
