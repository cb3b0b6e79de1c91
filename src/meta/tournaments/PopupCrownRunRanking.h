/*
 * Declares the ranking popup of the crown run and the seats at its top. The popup answers the
 * questions that BaseTournamentRanking asks about event, progress and cached result, and extends
 * its filling and its frame step. Rows and seats are filled from the same profiles.
 */
#pragma once

#include "engine/text/Label.h"
#include "meta/players/ClubBadge.h"
#include "meta/tournaments/BaseTournamentRanking.h"
#include "ui/widgets/PlayerImage.h"

namespace Quorvel {

// A seat at the top of the crown run.
class ThronePlayer : public Component {
  COMPONENT_BODY(ThronePlayer)
 public:
  void Set(const LeagueUserProfile& profile);

 private:
  Handle<PlayerImage> image_;
  Handle<Label> name_, clubName_;
  Handle<ClubBadge> clubBadge_;
};

class PopupCrownRunRanking : public BaseTournamentRanking {
  COMPONENT_BODY(PopupCrownRunRanking)
 public:
  bool CanBeOpened(const PopupData& popupData, PopupSkipResponse& skipResponse) override;
  void CallHallOfFame();
  void CallInfo();

 protected:
  bool IsInTournamentEvent() const override;
  // Without this the base would clear the list for an unranked player.
  bool ShowRankingIfUnranked() const override { return true; }
  const TournamentData* TournamentEvent() const override;
  CurrentTournament& MyTournament() const override;
  std::shared_ptr<const LeagueRankingResult> CachedRankingResult() const override;
  void FillRow(SceneObject& row, const LeagueUserProfile& profile, const LeagueDefinition& league) override;
  void Fill(const TournamentRankingData& data) override;
  void OnFrame() override;

 private:
  // The position is the rank counted from 0, so the first element is the winner's seat.
  std::vector<Handle<ThronePlayer>> thronePlayers_;  // for the first places
};

}  // namespace Quorvel
