#include <gtest/gtest.h>

#include "base/Clock.h"
#include "base/Contains.h"
#include "framework/config/GameConfiguration.h"
#include "meta/microevents/ActiveMicroEventData.h"
#include "meta/microevents/MicroEventsManager.h"
#include "meta/tournaments/TournamentsSetting.h"
#include "model/results/LevelEndgame.h"
#include "tests/kit/game/TestPlayer.h"
#include "tests/kit/GameServices.h"

using namespace Quorvel;

namespace {

constexpr std::int64_t hour = 3'600'000;

// A player who takes part in a weekly tournament and, once he has won all levels, in the crown run.
struct Tournaments : testing::Test, TestPlayer {
  struct Participant : Facts {
    using Facts::Facts;
    std::string_view LastSeenTournamentEntryPU() const override {
      return Player.Progress().Tournaments->LastSeenTournamentEntryPU.Value();
    }
    int LastSeenCrownRunEntryPU() const override {
      return Player.Progress().Tournaments->LastSeenCrownRunEntryPU.Value();
    }
  };
  Tournaments() {
    Config.SetPlayer(Me);
    SetPaths({{100, 300}});
    Progress().SetOldLevelIndex(30);
  }
  TournamentData& Run(TournamentTypes type, int number) {
    TournamentData& data = Config.tournaments[type];
    data.tournamentInfo = TournamentInfo{
        .sharedLeague = SharedLeagues::UserLeagues, .type = type, .tournament = number, .division = 14};
    data.leagueDefinition = LeagueDefinition{.leagueId = 2};
    data.scoreInfo = ScoreInfo{{{1, 10}, {2, 20}, {3, 30}}};
    data.startTimestamp = Clock::UtcNow() - hour;
    data.endTimestamp = Clock::UtcNow() + hour;
    return data;
  }
  TournamentsSetting& Mine() { return *Progress().Tournaments; }
  LevelEndgame Win(int stars, int booster, bool isCrownRun = false) {
    LevelEndgame result;
    result.State = LevelEndgame::EndgameState::Won;
    result.ChestStars = stars;
    result.Booster = booster;
    result.IsCrownRun = isCrownRun;
    Progress().HandleLevelResult(result);
    return result;
  }
  Participant Me{*this};
};

TEST_F(Tournaments, AWonLevelBringsPointsByItsStarsOrByItsAttempts) {
  Mine().AssignTournament(Mine().CurrentWeekly, Run(TournamentTypes::UserWeeklyReachForTheStars, 57));
  EXPECT_EQ(Mine().LastSeenTournamentEntryPU.Value(), "1_0_57");
  EXPECT_EQ(Mine().GetTournamentScore(Config.Tournament()), 0);
  EXPECT_EQ(Mine().TournamentScores.Count(), 0) << "asking makes no entry";

  EXPECT_EQ(Win(6, 2).TournamentScore, 60) << "three stars for each of two boosts, 30 points for them, twice";
  EXPECT_EQ(Win(0, 1).TournamentScore, 0);
  EXPECT_EQ(Mine().GetTournamentScore(TournamentTypes::UserWeeklyReachForTheStars, 57), 60);

  Config.tournaments.clear();
  Mine().AssignTournament(Mine().CurrentWeekly, Run(TournamentTypes::UserWeeklyFlowerFestival, 58));
  Progress().LevelAttempts.SetValue(2);
  EXPECT_EQ(Win(0, 1).TournamentScore, 20) << "for the second attempt, without any star";
  Progress().LevelAttempts.SetValue(1);
  LevelEndgame lost;
  lost.Booster = 3;
  Progress().HandlePreLostLevelResult(lost);
  EXPECT_EQ(lost.LostTournamentScore, 30);
  EXPECT_EQ(Mine().GetTournamentScore(Config.Tournament()), 20) << "nothing is lost before he gives up";
}

TEST_F(Tournaments, TheCrownRunCountsItsOwnLevels) {
  Run(TournamentTypes::UserCrownRun, 7);
  Progress().SetOldLevelIndex(100);
  Mine().CrownRunLevelIndex.SetValue(12);
  Progress().Tournaments->ResetCrownRunLevelIndex(true);
  EXPECT_EQ(Mine().CrownRunLevelIndex.Value(), 0) << "this one is new";
  Progress().Tournaments->ResetCrownRunLevelIndex(true);
  const int stars = Progress().Stars.Value();
  EXPECT_EQ(Win(4, 1, true).OldLevel, 0);
  EXPECT_EQ(Win(3, 1, true).OldLevel, 1);
  EXPECT_EQ(Mine().CrownRunLevelIndex.Value(), 2);
  EXPECT_EQ(Progress().LevelIndex(), 100);
  EXPECT_EQ(Progress().Stars.Value(), stars);
  EXPECT_EQ(Mine().GetCrownRunScore(), 7);
  Progress().Tournaments->ResetCrownRunLevelIndex(false);
  EXPECT_EQ(Mine().CrownRunLevelIndex.Value(), 2) << "he has entered it before";
  SetPaths({{100, 300}, {30, 60}});
  Win(2, 1, true);
  EXPECT_EQ(Mine().GetTournamentScore(TournamentTypes::UserCrownRun, 7), 9)
      << "a world that opens during a level takes none of its crowns";
}

TEST_F(Tournaments, InTheCrownRunEveryTenthLevelIsItsTenthOne) {
  Run(TournamentTypes::UserCrownRun, 7);
  Progress().SetOldLevelIndex(100);
  Mine().ResetCrownRunLevelIndex(true);
  std::vector<int> tenth;
  for (int won = 0; won < 25; ++won) {
    Mine().CrownRunLevelIndex.SetValue(won);
    if (MicroEventsManager::GetLevelFilter({.levelFilter = MicroEvent::LevelFilter::_10th}))
      tenth.push_back(won + 1);
  }
  EXPECT_EQ(tenth, (std::vector{10, 20}));
}

TEST_F(Tournaments, ACrownRunLevelIsTheSameOneWheneverItIsAskedFor) {
  Progress().SetOldLevelIndex(100);
  Mine().CrownRunLevelIndex.SetValue(3);
  std::set<int> levels;
  for (int i = 0; i < 50; ++i) {
    const int level = Mine().LevelIndexForCurrentCrownRunLevelIndex(i);
    EXPECT_GE(level, TournamentsSetting::MinCrownRunLevel);
    EXPECT_LT(level, 100);
    EXPECT_EQ(Mine().LevelIndexForCurrentCrownRunLevelIndex(i), level);
    levels.insert(level);
  }
  EXPECT_EQ(levels.size(), 50u) << "none comes again before all have come";
  EXPECT_EQ(Mine().LevelIndexForCurrentCrownRunLevelIndex(),
            Mine().LevelIndexForCurrentCrownRunLevelIndex(3));
  Progress().SetOldLevelIndex(20);  // fewer levels than the crown run begins with
  EXPECT_LT(Mine().LevelIndexForCurrentCrownRunLevelIndex(5), 20);
}

// Everybody begins with these, in each run. More levels may want another seed.
TEST(CrownRun, HasNoHardLevelAmongItsFirstTen) {
  GameServices game;
  game.Start();
  const auto configuration = Lookups::Configuration();
  Lookups::Progress().SetOldLevelIndex(configuration->GetReleasedLevelsCount());
  for (int i = 0; i < 10; ++i) {
    const int level = Lookups::Progress().Tournaments->LevelIndexForCurrentCrownRunLevelIndex(i);
    EXPECT_FALSE(Contains(configuration->GetPath(level).hardLevels, level))
        << level + 1 << " comes as " << i + 1;
  }
}

TEST_F(Tournaments, TheNextOneBeginsAnewAndTheLastOneCanBeSeenForAWhile) {
  TournamentData& data = Run(TournamentTypes::UserWeeklyReachForTheStars, 57);
  data.recapLeaderboardDurationSeconds = 60;
  CurrentTournament& weekly = Mine().CurrentWeekly;
  Mine().AssignTournament(weekly, data);
  weekly.HasParticipated.SetValue(true);
  EXPECT_FALSE(weekly.IsRecaping());
  weekly.StartRecap(&data);
  EXPECT_TRUE(weekly.IsRecaping());
  EXPECT_EQ(weekly.LeaderboardId.Value(), "1_0_57_0_14");
  EXPECT_EQ(weekly.LeagueId(), 2);

  EXPECT_FALSE(Mine().CanRecap(data)) << "none of its type has ended";
  Mine()
      .PastTournaments(TournamentTypes::UserWeeklyReachForTheStars)
      .RecapEndTimestamp.SetValue(Clock::UtcNow() + hour);
  EXPECT_TRUE(Mine().CanRecap(data));

  data.tournamentInfo->tournament = 58;
  Mine().AssignTournament(weekly, data);
  EXPECT_FALSE(weekly.HasParticipated.Value());
  EXPECT_FALSE(weekly.IsRecaping());
}

TEST_F(Tournaments, WhoSawItHiddenBeginsAnewWhenAllMaySeeIt) {
  TournamentData& data = Run(TournamentTypes::UserWeeklyReachForTheStars, 57);
  data.isHidden = true;
  Mine().AssignTournament(Mine().CurrentWeekly, data);
  Win(3, 1);
  data.isHidden = false;
  Mine().ShowTournament(data);
  EXPECT_FALSE(Mine().CurrentWeekly.IsModified());
  EXPECT_EQ(Mine().GetTournamentScore(&data), 0);
  EXPECT_EQ(Mine().LastSeenTournamentEntryPU.Value(), "");
}

TEST_F(Tournaments, OlderSavesKeepTheirPointsAndEmptyOnesTakeNothingAway) {
  Progress().TournamentScores["0_57"].SetValue(12);
  Mine().CrownRunLevelIndex.SetValue(5);  // from the server
  Mine().TransitionSettings(Progress());
  EXPECT_EQ(Mine().GetTournamentScore(TournamentTypes::UserWeeklyReachForTheStars, 57), 12);
  EXPECT_EQ(Mine().CrownRunLevelIndex.Value(), 5);
  Progress().CrownRunLevelIndex.SetValue(9);
  Mine().TransitionSettings(Progress());
  EXPECT_EQ(Mine().CrownRunLevelIndex.Value(), 5) << "only once";
}

TEST_F(Tournaments, WhoseSaveIsOlderGoesOnWithHisCrownRun) {
  Progress().LastSeenCrownRunEntryPU.SetValue(7);
  Progress().CrownRunLevelIndex.SetValue(9);
  Progress().LastCrownRunRank.SetValue(0);
  Progress().LeagueToCrownNameTransitioned.SetValue(true);
  Mine().TransitionSettings(Progress());
  EXPECT_EQ(Mine().LastSeenCrownRunEntryPU.Value(), 7);
  EXPECT_EQ(Mine().CrownRunLevelIndex.Value(), 9);
  EXPECT_EQ(Mine().LastCrownRunRank.Value(), 0);
  EXPECT_TRUE(Mine().LeagueToCrownNameTransitioned.Value()) << "he has read it";
}

TEST(TournamentRecords, LeaderboardIdsNameTournamentLeagueAndDivision) {
  const auto info = TournamentInfo::FromLeaderboardId("1_0_57_2_14");
  ASSERT_TRUE(info);
  EXPECT_EQ(info->league, 2);
  EXPECT_EQ(info->division, 14);
  EXPECT_EQ(info->LeaderboardId(), "1_0_57_2_14");
  EXPECT_EQ(RootIdOf("1_0_57_2_14"), "1_0_57");
  EXPECT_EQ(RootIdOf("1_0"), "1_0");
  for (const char* text : {"", "1_0_57_2", "1_0_x_2_14", "1__57_2_14"})
    EXPECT_FALSE(TournamentInfo::FromLeaderboardId(text)) << text;
  const auto range = [](int min, std::optional<int> max) { return Range{{min, max}}; };
  const LeagueDefinition league{.ranks = {{.rank = {range(0, 0)}, .bundleId = "first"},
                                          {.bundleId = "without ranks"},
                                          {.rank = {range(1, 2)}, .bundleId = "next"}}};
  EXPECT_EQ(league.GetRankData(0)->bundleId, "first");
  EXPECT_EQ(league.GetRankData(2)->bundleId, "next");
  EXPECT_EQ(league.GetRankData(3), nullptr);
}

}  // namespace
