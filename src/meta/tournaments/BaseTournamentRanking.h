#pragma once

#include "engine/text/Label.h"
#include "meta/tournaments/TournamentPopupData.h"
#include "presentation/popups/PopupOf.h"
#include "ui/widgets/ScrollView.h"

namespace Quorvel {

struct CurrentTournament;

// The ranking of a tournament: weekly ones and the crown run. Without one of its tournament it says so, and
// fills itself as soon as the map has fetched one.
class BaseTournamentRanking : public PopupOf<TournamentRankingData> {
  COMPONENT_BODY(BaseTournamentRanking)
 public:
  static constexpr const char *EventEndedLocTag = "clubchest_eventEnded", *TimeLeftLocTag = "events_timeLeft";

  // Not for somebody who is in no tournament, unless he looks back at the last one.
  bool CanBeOpened(const PopupData& popupData, PopupSkipResponse& skipResponse) override;

 protected:
  virtual bool IsInTournamentEvent() const = 0;  // it runs for the player now
  virtual bool ShowRankingIfUnranked() const = 0;
  virtual const TournamentData* TournamentEvent() const = 0;  // as configured
  virtual CurrentTournament& MyTournament() const = 0;
  virtual std::shared_ptr<const LeagueRankingResult> CachedRankingResult() const = 0;
  virtual void UnrankedCheck(int /*ownRank*/) {}
  virtual void FillRow(SceneObject& row, const LeagueUserProfile& profile,
                       const LeagueDefinition& league) = 0;

  void Fill(const TournamentRankingData& data) override;
  void OnFrame() override;
  void Show(std::shared_ptr<const LeagueRankingResult> leaderboard);  // in place of what it shows
  bool IsPastResult() const { return isPastResult_; }
  TournamentTypes Type() const { return type_; }

  Handle<ScrollView> rankingScrollView_;
  ScrollView::Rows leagueMemberItems_;
  Handle<SceneObject> rankedGO_;  // holds the list

 private:
  void UpdateRankings(const LeagueRankingResult& leaderboard);
  void UpdateTime();

  Handle<SceneObject> noInternetGO_, waitingForRewardGO_;
  TemplateRef rankingItem_;
  Handle<Label> timeLeftText_;

  TournamentTypes type_{};
  bool isPastResult_ = false;
  bool hasResponse_ = false;
};

}  // namespace Quorvel
