#include "meta/economy/DailyLoginSetting.h"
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

}  // namespace
