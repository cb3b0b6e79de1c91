#include "meta/tournaments/TournamentsSetting.h"

#include "base/Clock.h"
#include "core/Assert.h"
#include "core/extension/DateTimeExtension.h"
#include "core/extension/GenericEnumerableExtension.h"
#include "framework/config/GameConfiguration.h"
#include "framework/settings/SettingPart.h"
#include "framework/settings/TakeOver.h"
#include "player/Lookups.h"
#include "player/Player.h"
#include "player/UserProgress.h"

namespace Quorvel {

SETTING_PART(TournamentsSetting)

// --- CurrentTournament

void CurrentTournament::Assign(const TournamentData& tournament) {
  const TournamentInfo info = tournament.tournamentInfo.value_or(TournamentInfo());
  SetTournamentType(info.type);
  SharedTournamentId.SetValue(info.sharedTournament);
  SetLeagueId(tournament.leagueDefinition ? tournament.leagueDefinition->leagueId : info.league);
  LeaderboardId.SetValue(info.LeaderboardId());
  RootId.SetValue(info.RootId());
  StartTimestamp.SetValue(tournament.startTimestamp);
  EndTimestamp.SetValue(tournament.endTimestamp);
  IsHidden.SetValue(tournament.isHidden);
}

void CurrentTournament::StartRecap(const TournamentData* tournament) {
  if (!tournament || !tournament->tournamentInfo || tournament->tournamentInfo->type != TournamentType())
    return;
  RecapUntilTimestamp.SetValue(Clock::UtcNow() +
                               std::int64_t{tournament->recapLeaderboardDurationSeconds} * 1000);
}

bool CurrentTournament::IsRecaping() const {
  return RecapUntilTimestamp.Value() != 0 && Clock::UtcNow() < RecapUntilTimestamp.Value();
}

DateTime CurrentTournament::EndDate() const {
  return TournamentData{.endTimestamp = EndTimestamp.Value()}.EndDate();
}

int PastTournament::TournamentType() const {
  return ReadLeaderboardPart(LeaderboardId.Value(), LeaderboardParts::Type).value_or(0);
}

// --- TournamentsSetting

int TournamentsSetting::AnalyticsCrownRunLevelIndex() const {
  return analyticsCrownRunLevelIndex_.IsModified() ? analyticsCrownRunLevelIndex_.Value()
                                                   : CrownRunLevelIndex.Value();
}

bool TournamentsSetting::CanRecap(const TournamentData& tournament) const {
  if (!tournament.tournamentInfo) return false;
  const PastTournament* past = pastTournaments_.Find(NameOf(tournament.tournamentInfo->type));
  return past && Clock::UtcNow() < past->RecapEndTimestamp.Value();
}

std::string TournamentsSetting::ConvertToTournamentScoreKey(TournamentTypes type, int tournament) {
  return fmt::format("{}_{}", static_cast<int>(type), tournament);
}

int TournamentsSetting::GetTournamentScore(TournamentTypes type, int tournament) const {
  const Setting<int>* score = TournamentScores.Find(ConvertToTournamentScoreKey(type, tournament));
  return score ? score->Value() : 0;
}

int TournamentsSetting::GetTournamentScore(const TournamentData* tournament) const {
  if (!tournament || !tournament->tournamentInfo) return 0;
  return GetTournamentScore(tournament->tournamentInfo->type, tournament->tournamentInfo->tournament);
}

void TournamentsSetting::AddTournamentScore(const TournamentInfo& info, int score) {
  Setting<int>& sum = TournamentScores[ConvertToTournamentScoreKey(info)];
  sum.SetValue(static_cast<int>(
      std::min<std::int64_t>(std::int64_t{sum.Value()} + score, std::numeric_limits<int>::max())));
}

int TournamentsSetting::GetCrownRunScore() const {
  const auto config = Lookups::Configuration();
  return config && config->IsInCrownRun() ? GetTournamentScore(config->CrownRun()) : 0;
}

// The levels are dealt like a deck: none comes again before all have come, and then in a new order. With few
// of them released there is nothing beyond MinCrownRunLevel: then all of them are dealt.
int TournamentsSetting::LevelIndexForCurrentCrownRunLevelIndex(int index) const {
  const auto config = Lookups::Configuration();
  if (index == -1) index = CrownRunLevelIndex.Value();
  if (!config || index < 0) return 0;
  const int levels = Lookups::Player().UseLevellessProgress() ? config->GetReleasedLevelsCount()
                                                              : Lookups::Progress().LevelIndex();
  const int first = levels > MinCrownRunLevel ? MinCrownRunLevel : 0, count = levels - first;
  if (count <= 0) return 0;
  std::vector<int> deck(static_cast<std::size_t>(count));
  std::iota(deck.begin(), deck.end(), first);
  // From the back, as every run begins with the same levels: none of the first ten is a hard one. Where more
  // levels bring one there, add a number to the seed.
  return Extension::Shuffle(deck, index / count).rbegin()[index % count];
}

void TournamentsSetting::ResetCrownRunLevelIndex(bool setCrownSeenEntry) {
  const auto config = Lookups::Configuration();
  const TournamentData* crownRun = config ? config->CrownRun() : nullptr;
  Assert::IsTrue(crownRun && crownRun->tournamentInfo, "there is a crown run");
  if (!crownRun || !crownRun->tournamentInfo) return;
  const int id = crownRun->tournamentInfo->tournament;
  if (LastSeenCrownRunEntryPU.Value() != id) {
    CrownRunLevelIndex.SetValue(0);
    LastRewardedCrownRunStep.SetValue(0);
    LastCrownRunRank.SetValue(-1);
  }
  if (setCrownSeenEntry) LastSeenCrownRunEntryPU.SetValue(id);
}

void TournamentsSetting::AssignTournament(CurrentTournament& setting, const TournamentData& tournament) {
  setting.Reset();
  setting.Assign(tournament);
  LastSeenTournamentEntryPU.SetValue(tournament.tournamentInfo ? tournament.tournamentInfo->RootId() : "");
}

void TournamentsSetting::ShowTournament(const TournamentData& tournament) {
  if (!tournament.tournamentInfo) return;
  if (CurrentWeekly.IsModified() && CurrentWeekly.IsHidden.Value()) {
    CurrentWeekly.Reset();
    if (auto* score = TournamentScores.Find(ConvertToTournamentScoreKey(*tournament.tournamentInfo)))
      score->Reset();
    LastSeenTournamentEntryPU.Reset();
  }
  if (CurrentWeekly.IsModified() && !CurrentWeekly.SharedTournamentId.IsModified())
    CurrentWeekly.SharedTournamentId.SetValue(tournament.tournamentInfo->sharedTournament);
}

void TournamentsSetting::TransitionSettings(const UserProgress& progress) {
  if (areSettingsTransitioned_.Value()) return;
  TakeOver(LastCrownRunRank, progress.LastCrownRunRank);
  TakeOverAll(TournamentScores, progress.TournamentScores);
  TakeOverAll(pastTournaments_, progress.PastTournaments);
  TakeOver(CrownRunLevelIndex, progress.CrownRunLevelIndex);
  TakeOver(analyticsCrownRunLevelIndex_, progress.AnalyticsCrownRunLevelIndex);
  TakeOver(LastSeenCrownRunEntryPU, progress.LastSeenCrownRunEntryPU);
  TakeOver(LeagueToCrownNameTransitioned, progress.LeagueToCrownNameTransitioned);
  areSettingsTransitioned_.SetValue(true);
}

}  // namespace Quorvel
