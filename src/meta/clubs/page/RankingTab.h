#pragma once

#include "backend/AWSCognitoLambda.h"
#include "engine/text/Label.h"
#include "meta/clubs/page/Tab.h"
#include "player/Profiles.h"
#include "ui/widgets/Button.h"
#include "ui/widgets/ScrollView.h"

namespace Quorvel {

// The best players, of the world or of the player's country, and the best clubs. Each list stays while the
// player looks at another one.
class RankingTab : public Tab {
  COMPONENT_BODY(RankingTab)
 public:
  void Show() override;
  void OnOpen() override;
  void ChangeRanking(std::optional<RankingTypes> type, std::optional<RankingZones> zone);
  void OnSearchButtonClicked();

 protected:
  void OnWake() override;

 private:
  struct List {
    Handle<ScrollView> View;
    ScrollView::Rows Rows;
  };
  List& Current();
  void GetAndRebuildRanking();
  void Search(const SearchFilter& filter);
  void ShowPlayers(std::vector<FacebookUserProfile> players, int ownRank);
  void ShowClubs(List& list, std::vector<BasicClubProfile> clubs, int ownRank);
  void ShowLists();
  void SetLoading(bool isLoading);

  Handle<ScrollView> playersView_, localPlayersView_, clubsView_, searchView_;
  TemplateRef userItemTemplate_, clubItemTemplate_;
  Handle<UiToggle> playersToggle_, clubsToggle_, globalToggle_, localToggle_;
  Handle<UiControl> searchButton_;
  Handle<Label> localRankingText_;
  Handle<SceneObject> zones_, loadingIndicator_, noItemsFoundGO_;

  List players_, localPlayers_, clubs_, found_;
  RankingTypes rankingType_ = RankingTypes::Players;
  RankingZones rankingZone_ = RankingZones::Global;
  bool isSearching_ = false;
  int searches_ = 0;
};

}  // namespace Quorvel
