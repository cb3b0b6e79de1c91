#pragma once

#include "backend/records/BasicClubRecords.h"
#include "meta/clubs/page/Tab.h"
#include "ui/widgets/Button.h"
#include "ui/widgets/ScrollView.h"

namespace Quorvel {

class JoinClubItem;

// In which order proposals are shown: a random one, which holds for one visit. Clubs that come later, or
// come back, stand below those the player knows, and full ones at the end.
class ClubOrder {
 public:
  void Forget() { places_.clear(); }
  std::vector<BasicClubProfile> Sort(std::vector<BasicClubProfile> clubs);

 private:
  std::map<std::string, int> places_;
};

// Clubs that suit the player, or that he looks for.
class JoinTab : public Tab {
  COMPONENT_BODY(JoinTab)
 public:
  void Show() override;
  void OnOpen() override { order_.Forget(); }
  void OnSearchButtonClicked();

 protected:
  void OnWake() override;

 private:
  void FetchClubs();
  void Search(const SearchFilter& filter);
  void FetchAgain();
  void RebuildView(std::vector<BasicClubProfile> clubs, bool isSearchResult);
  void SetLoading(bool isLoading);
  void SetCanJoin(bool canJoin);

  Handle<ScrollView> scrollView_;
  TemplateRef joinClubItemTemplate_;
  Handle<UiControl> searchButton_;
  Handle<SceneObject> loadingIndicator_, noClubsFoundGO_;

  ScrollView::Rows rows_;
  ClubOrder order_;
  SearchFilter filter_;
  bool isSearching_ = false;
};

}  // namespace Quorvel
