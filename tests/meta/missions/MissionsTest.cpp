#include <set>

#include "analytics/records/MissionRecords.h"
#include "base/Files.h"
#include "base/Random.h"
#include "base/Records.h"
#include "meta/daily/DailyLoginSetting.h"
#include "meta/missions/MissionBoard.h"
#include "meta/missions/MissionRules.h"
#include "meta/missions/MissionsSetting.h"
#include "tests/kit/Complaints.h"
#include "tests/meta/collectables/AlbumPlayer.h"

using namespace Quorvel;
using enum MissionType;

namespace {

struct MissionsTest : testing::Test, AlbumPlayer {
  MissionsTest() {
    AlbumSwitch::AdoptConfigured();
    AlbumSwitch::Begin();
  }
  SingleMissionSetting& Deal(int slot, MissionType type, int target) {
    SingleMissionSetting& mission = Saved.ActiveMissions[slot];
    mission.MissionType.SetValue(static_cast<int>(type));
    mission.Target.SetValue(target);
    return mission;
  }
  MissionsSetting& Saved = *Progress().Missions;
};

TEST_F(MissionsTest, ProgressCountsForTheDealtTypeAndALossTakesWhatMustNotBeLost) {
  SingleMissionSetting &plain = Deal(0, WinLevel, 3), &strict = Deal(1, WinLevelNoLoose, 2);
  MissionsSetting::Update(WinLevel, 2);
  MissionsSetting::Update(WinLevelNoLoose, 5);
  MissionsSetting::Update(EarnGold, 5);
  EXPECT_EQ(plain.CurrentValue.Value(), 2);
  EXPECT_EQ(strict.CurrentValue.Value(), 5);
  EXPECT_TRUE(Saved.HasNewCompletedMission());
  MissionsSetting::UpdateOnLevelLost();
  EXPECT_EQ(plain.CurrentValue.Value(), 2);
  EXPECT_EQ(strict.CurrentValue.Value(), 0);
  EXPECT_FALSE(Saved.HasNewCompletedMission());
  Now += 2000 * Hour;  // neither album nor missions
  MissionsSetting::Update(WinLevel, 2);
  EXPECT_EQ(plain.CurrentValue.Value(), 2);
}

TEST_F(MissionsTest, TypesShareACategoryAndPacksComeAtRisingCounts) {
  EXPECT_EQ(MissionRules::CategoryOf(MakeDonation), GetDonation);
  EXPECT_EQ(MissionRules::CategoryOf(WinLevelNoDrawCard), WinLevel);
  EXPECT_EQ(MissionRules::CategoryOf(MakeComboWildcard), MakeCombo);
  EXPECT_FALSE(MissionRules::HasSameMissionCategory(UseUndo, PlayCard));
  using enum CollectablesModel::CardPack::Kind;
  const auto levels = MissionRules::RewardMissionLevels({.rewards = {{Normal, 3}, {Rare, 3}, {Epic, 4}}});
  EXPECT_EQ(levels, (OrderedMap<int, CollectablesModel::CardPack::Kind>{{3, Normal}, {6, Rare}, {10, Epic}}));
}

TEST_F(MissionsTest, APoolHoldsInItsRoundsElseTheEntrysOwnMissionsDo) {
  const Missions missions{
      .missions = {{WinLevel, 3}},
      .pool = {{.activeRounds = {{{.min = 2}}}, .weight = 5, .missions = {{EarnStars, 4}}}}};
  EXPECT_EQ(MissionRules::GetMissions(missions, 1, Config).at(0).missions, missions.missions);
  EXPECT_EQ(MissionRules::GetMissions(missions, 2, Config).at(0).missions, missions.pool[0].missions);
}

TEST_F(MissionsTest, APackThatFewerMissionsBringThanBeforeIsPaidAtTheNextLook) {
  Config.core.missions[0].missions = {{WinLevel, 3}, {PlayCard, 80}, {UseUndo, 3}};
  Config.PrepareData();  // a pack for three
  Random random(1);
  Saved.CurrentTarget.SetValue(7);
  Saved.CurrentlyCompleted.SetValue(5);
  const MissionsTurn turn = MissionBoard::Look(random);
  EXPECT_TRUE(turn.Owed);
  EXPECT_EQ(turn.CompletedBefore, 3);
  EXPECT_TRUE(Saved.GotAllRewardsToday.Value());
  EXPECT_FALSE(MissionBoard::Look(random).Owed);
  EXPECT_GE(Saved.ChangedMissions.ParsedValue().front(), 0);  // an empty slot is no mission
}

TEST_F(MissionsTest, WhatWasCompletedIsPaidAlsoWhenNobodyLookedAtItBeforeTheNextDay) {
  Config.core.missions[0].missions = {{WinLevel, 3}, {PlayCard, 80}, {UseUndo, 3}};
  Config.PrepareData();
  Saved.CurrentTarget.SetValue(3);
  Saved.CurrentlyCompleted.SetValue(2);
  Deal(0, PlayCard, 80);
  MissionsSetting::Update(PlayCard, 80);
  ASSERT_FALSE(Album::Saved().HasAnySticker());
  MissionBoard::NextDayHasCome();
  EXPECT_TRUE(Album::Saved().HasAnySticker());
  EXPECT_EQ(Saved.CurrentlyCompleted.Value(), 0);
}

TEST_F(MissionsTest, TheHighestDrawIsAMissionToo) {
  Config.core.missions[0].missions = {{WinLevel, 3}, {PlayCard, 80}, {UseUndo, 3}, {EarnStars, 4}};
  Config.PrepareData();
  Random random(63433462);  // draws first what is 1 in single precision
  for (const MissionCard& card : MissionBoard::Look(random).Cards) EXPECT_GT(card.Target, 0);
}

TEST_F(MissionsTest, DaysBeginWithOtherMissionsSomeOfThemGoldenAndNoneThatNeedsAClub) {
  Missions& missions = Config.core.missions[0];
  missions.missions = {{WinLevel, 3}, {PlayCard, 80},   {UseUndo, 3},      {EarnStars, 4},
                       {EarnGold, 2}, {UseWildcard, 1}, {MakeDonation, 1}, {GetDonation, 1}};
  missions.goldenMissions = {{MakeComboNoLoose, 20}};
  missions.goldProbability = 0.2F;
  Config.PrepareData();
  Progress().SetOldLevelIndex(40);  // beginners have no golden ones
  Random random(3);
  std::set<std::set<MissionType>> mornings;
  int golden = 0;
  for (int day = 0; day < 60; ++day) {
    MissionBoard::NextDayHasCome();
    std::set<MissionType> dealt;
    for (const MissionCard& card : MissionBoard::Look(random).Cards) {
      dealt.insert(card.Type);
      golden += card.IsGolden ? 1 : 0;
      EXPECT_NE(MissionRules::CategoryOf(card.Type), GetDonation);
      if (card.Type == EarnGold) EXPECT_EQ(card.Target, 200) << "what two levels cost";
    }
    mornings.insert(dealt);
  }
  EXPECT_GT(mornings.size(), 10U);
  EXPECT_TRUE(golden > 5 && golden < 60) << golden;
}

TEST_F(MissionsTest, TheOperatorHearsWhatBecomesOfThem) {
  Config.core.missions[0].missions = {{WinLevel, 4}, {PlayCard, 80}, {UseUndo, 3}, {EarnStars, 4}};
  Config.core.missions[0].changePrices = {0};
  Config.PrepareData();
  std::vector<std::string> heard;
  Events.MissionAction.Subscribe(nullptr, "test", [&](AnalyticsMissionActionData& record, const auto&) {
    heard.push_back(*record.ActionType());
  });
  Events.DailyMissionsStat.Subscribe(nullptr, "test", [&](AnalyticsDailyMissionsStatData& day, const auto&) {
    heard.push_back(fmt::format("{} of {} with {} changes, {} at {}", *day.CurrentCompletedCount(),
                                *day.CurrentTarget(), *day.MissionChanges(), *day.MissionType1(),
                                *day.CompletionPercent1()));
  });
  Random random(1);
  MissionBoard::Look(random);
  MissionBoard::Change(2, random);
  Saved.ActiveMissions[1].CurrentValue.SetValue(Saved.ActiveMissions[1].Target.Value());
  MissionBoard::Look(random);
  Deal(0, WinLevel, 4).CurrentValue.SetValue(1);
  MissionBoard::NextDayHasCome();
  EXPECT_EQ(heard, (std::vector<std::string>{"Created", "Created", "Created", "Changed", "Completed",
                                             "1 of 3 with 1 changes, WinLevel at 0.25"}));
}

TEST_F(MissionsTest, WhoeverHasSeenThemAllGetsThemAgain) {
  Config.core.missions[0].missions = {{WinLevel, 3}, {PlayCard, 80}, {UseUndo, 3}, {EarnStars, 4}};
  Config.core.missions[0].changePrices = {0};
  Config.PrepareData();
  Random random(1);
  MissionBoard::Look(random);
  for (int change = 0; change < 10; ++change) {
    const auto card = MissionBoard::Change(change % MissionsSetting::ActiveCount, random);
    EXPECT_TRUE(card && card->Target > 0) << change;
  }
  Config.core.missions[0].rewards = {{CollectablesModel::CardPack::Kind::Basic, 9}};
  for (int round = 1; round < 3; ++round) {
    Saved.ActiveMissions.ForEach([](const std::string&, SingleMissionSetting& mission) {
      mission.CurrentValue.SetValue(mission.Target.Value());
    });
    const MissionsTurn turn = MissionBoard::Look(random);
    const auto isNew = [](const MissionCard& card) { return card.Target > 0 && card.From == 0; };
    EXPECT_EQ(std::ranges::count_if(turn.Next, isNew), 3) << round;
  }
}

// Two months with the game's own missions, closed and opened at any time.
TEST_F(MissionsTest, EachDayPaysEachOfItsPacksOnceAndNeverAsksForTheSameTwice) {
  const auto document = Files::ReadJson("tests/config/gameConfiguration/missions.json");
  ASSERT_TRUE(document);
  Config.core.missions = FromJson<std::vector<Missions>>((*document)["core"]["missions"]);
  Config.PrepareData();
  const auto levels = MissionRules::RewardMissionLevels(*Config.GetCurrentMissions());
  Random random(3);
  int fullDays = 0;
  for (int day = 0; day < 60; ++day) {
    MissionBoard::NextDayHasCome();
    Consumables()[GoodTypes::Gold].SetValue(10'000);
    int packs = 0;
    for (int step = random.Next(60); step > 0; --step) {
      const int slot = random.Next(MissionsSetting::ActiveCount);
      const SingleMissionSetting& mission = Saved.ActiveMissions[slot];
      const int action = random.Next(8);
      if (action == 0) Restart();
      if (action == 1) MissionsSetting::UpdateOnLevelLost();
      if (action == 2 && MissionBoard::CanChange()) MissionBoard::Change(slot, random);
      if (action > 2 && mission.Target.Value() > 0)
        MissionsSetting::Update(static_cast<MissionType>(mission.MissionType.Value()),
                                mission.Target.Value());
      std::set<MissionType> categories;
      const MissionsTurn turn = MissionBoard::Look(random);
      for (const MissionCard& card : turn.Cards) {
        packs += card.Reward ? 1 : 0;
        EXPECT_GT(card.Target, 0) << NameOf(card.Type);
        if (!card.IsCompleted())
          EXPECT_TRUE(categories.insert(MissionRules::CategoryOf(card.Type)).second) << NameOf(card.Type);
      }
    }
    const int completed = Saved.CurrentlyCompleted.Value();
    EXPECT_EQ(packs,
              std::ranges::count_if(levels, [=](const auto& level) { return level.first <= completed; }));
    fullDays += Saved.GotAllRewardsToday.Value() ? 1 : 0;
  }
  EXPECT_GT(fullDays, 5);
}

}  // namespace
