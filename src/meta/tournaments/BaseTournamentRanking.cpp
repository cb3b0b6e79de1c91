/*
 * Shows one league ranking with the time left, and fills itself later if none is there yet. Fill
 * settles which tournament is wanted and hands the ranking, if any, to Show, which switches
 * between the list and the no-internet notice. While there is no fitting ranking, OnFrame looks
 * into the cache until one turns up. Subclasses supply the tournament, the cache and the content
 * of the rows.
 */
#include "meta/tournaments/BaseTournamentRanking.h"

#include "core/extension/DateTimeExtension.h"
#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "meta/tournaments/Ranking.h"
#include "meta/tournaments/TournamentsSetting.h"

namespace Quorvel {

COMPONENT(BaseTournamentRanking, PopupBase,
          FIELDS(rankingScrollView_, noInternetGO_, rankedGO_, waitingForRewardGO_, rankingItem_,
                 timeLeftText_))

bool BaseTournamentRanking::CanBeOpened(const PopupData& popupData, PopupSkipResponse&) {
  // Data of another type, or none at all, gives null here, and the popup stays shut.
  const auto* data = dynamic_cast<const TournamentRankingData*>(popupData.get());
  return data && (data->isPastResult || MyTournament().IsModified());
}

void BaseTournamentRanking::Fill(const TournamentRankingData& data) {
  isPastResult_ = data.isPastResult;
  // type_ and isPastResult_ have to be set before Show, which tests the ranking against them.
  type_ = data.leagueRanking ? data.leagueRanking->tournamentType : MyTournament().TournamentType();
  Show(data.leagueRanking);
  UpdateTime();
}

void BaseTournamentRanking::Show(std::shared_ptr<const LeagueRankingResult> leaderboard) {
  // A past result is taken whatever its type; otherwise a ranking of another tournament type
  // counts as none.
  hasResponse_ = leaderboard && (leaderboard->tournamentType == type_ || isPastResult_);
  noInternetGO_->SetActive(!hasResponse_);
  rankedGO_->SetActive(hasResponse_);
  waitingForRewardGO_->SetActive(false);
  if (hasResponse_) UpdateRankings(*leaderboard);
}

void BaseTournamentRanking::OnFrame() {
  UpdateTime();
  if (hasResponse_) return;
  const auto cached = CachedRankingResult();
  if (cached && (cached->tournamentType == type_ || isPastResult_)) Show(cached);
}

void BaseTournamentRanking::UpdateTime() {
  const TournamentData* running = IsInTournamentEvent() ? TournamentEvent() : nullptr;
  timeLeftText_->SetText(
      running ? Extension::FormatWith(
                    Translate(TimeLeftLocTag),
                    Extension::AsRemainingTimeString(running->EndDate() - UtcNow(), {.IncludeSeconds = true}))
              : Translate(EventEndedLocTag));
}

void BaseTournamentRanking::UpdateRankings(const LeagueRankingResult& leaderboard) {
  const int ownRank = leaderboard.ownEntry.rank;
  UnrankedCheck(ownRank);
  // Ranks count from 0, so a negative one means that the player is unranked.
  if (ownRank >= 0 || ShowRankingIfUnranked()) {
    const auto players = RankPlayers(leaderboard, LeagueUserProfile::GetMyLeagueUserProfile());
    rankingScrollView_->GenerateItems(
        players, leagueMemberItems_, rankingItem_,
        [&](SceneObject& row, const LeagueUserProfile& player, int) {
          row.SetActive(true);
          FillRow(row, player, leaderboard.leagueDefinition);
        },
        true);
    rankingScrollView_->ScrollToTop();
  } else {
    rankingScrollView_->Clear(leagueMemberItems_);
  }
  const CurrentTournament& mine = MyTournament();
  // Seen only between the end of the event and the payout, by a ranked player who took part.
  waitingForRewardGO_->SetActive(!isPastResult_ && ownRank >= 0 && !IsInTournamentEvent() &&
                                 mine.HasParticipated.Value() && !mine.HasBeenRewarded.Value());
}

}  // namespace Quorvel
