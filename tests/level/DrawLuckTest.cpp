#include "analytics/records/GameRecords.h"
#include "framework/config/GameConfiguration.h"
#include "level/DrawLuck.h"
#include "player/UserConsumables.h"
#include "tests/kit/ChangedConfiguration.h"
#include "tests/kit/Complaints.h"
#include "tests/kit/GameServices.h"

using namespace Quorvel;

namespace {

struct DrawLuckTest : testing::Test, GameServices {
  DrawLuckTest() { Start(); }
  ArtParameter Luck(const GameDefinition& level) {
    return DrawLuck(Data, Chance, false, false).GetArtParameter(level, {});
  }
  static GameDefinition PlainLevel() {
    GameDefinition level;
    level.Board = std::make_shared<BoardDefinition>();
    level.Board->Cards.resize(10);
    level.TargetData = 1;
    level.DataDict = {{1, {.Average = 1}}, {2, {.Average = 2}}};
    return level;
  }

  AnalyticsLevelData Data;
  Random Chance{1};
};

struct TargetCase {
  std::optional<double> Target;
  std::vector<std::pair<double, double>> Averages;  // by setting
  double Setting;                                   // at which the average is the target
  std::string Complaint;
};

}  // namespace

TEST_F(DrawLuckTest, TheTargetIsReadOffTheAveragesOfTheLevel) {
  constexpr double nan = std::numeric_limits<double>::quiet_NaN();
  const TargetCase cases[] = {
      {0.75, {{1, 0.5}, {2, 1}}, 1.5, ""},
      {0.75, {{2, 1}, {1, 0.5}}, 1.5, ""},             // in whatever order they stand in the file
      {2, {{1, 1}, {2, 3}, {3, 1}, {4, 3}}, 2.5, ""},  // up and down: last below, first above
      {0.5, {{1, 1}, {2, 2}, {3, 9}}, 0.5, ""},        // before the first
      {4, {{1, 1}, {2, 2}, {3, 3}}, 4, ""},            // behind the last
      {1, {{1, 1}, {2, 1}}, 1, ""},                    // a flat line gives its height
      {100, {{1, 1}, {2, 2}}, 40, "factor was 100, changed to 40"},
      {{}, {{1, 1}, {2, 2}}, 1, "The localGameDefinition has no TargetData assigned!"},
      {nan, {{1, 1}, {2, 2}}, 1, "The localGameDefinition TargetData is NaN!"},
      {2, {}, 2, "The DataDict is null!"},
      {2, {{1, 1}, {2, nan}}, 2, "The orderedData Value.Average is NaN!"},
  };
  for (const TargetCase& one : cases) {
    SCOPED_TRACE(testing::PrintToString(one.Averages));
    GameDefinition level;
    level.Board = std::make_shared<BoardDefinition>();
    level.TargetData = one.Target;
    for (const auto& [setting, average] : one.Averages) level.DataDict[setting].Average = average;
    Complaints complaints;
    const ArtParameter luck = Luck(level);
    const std::vector<std::string> lines = complaints.TakeAll();
    EXPECT_EQ(lines.empty(), one.Complaint.empty());
    if (!lines.empty()) {
      EXPECT_TRUE(lines.front().contains(one.Complaint)) << lines.front();
    }
    const bool isKnown = one.Target && !std::isnan(*one.Target);
    EXPECT_NEAR(*Data.TargetSpendFinalLevelAdjusted() / *Data.TargetSpendFinal(),
                one.Setting / (isKnown ? *one.Target : 1), 1e-6);
    EXPECT_EQ(luck.TargetScore, *Data.TargetSpendFinalLevelAdjusted());
  }
}

TEST_F(DrawLuckTest, TheTargetGrowsWithThePlayersGoldAndByTheCurveOfHisWorld) {
  const GameDefinition level = PlainLevel();
  const auto configuration = Lookups::Configuration();
  configuration->tuning.currencyFactors = {
      {.minimumInterpolationValue = 0, .maximumInterpolationValue = 1000, .value = 2}};
  Setting<int>& gold = Lookups::Wallet()[GoodTypes::Gold];
  gold.SetValue(0);
  const double target = Luck(level).TargetScore;
  ASSERT_GT(target, 0);
  gold.SetValue(500);
  EXPECT_DOUBLE_EQ(Luck(level).TargetScore, 1.5 * target);
  gold.SetValue(1000);
  EXPECT_DOUBLE_EQ(Luck(level).TargetScore, 2 * target);
  configuration->lvlDiffCurves = {{.id = "steep", .multipliers = {3}}};
  BeginExperiment(R"("lvlDiffCurve": "steep")");
  EXPECT_DOUBLE_EQ(Luck(level).TargetScore, 2 * 3 * target);
}

TEST_F(DrawLuckTest, WhoHasSpentTheTargetClearsTheBoard) {
  const GameDefinition level = PlainLevel();
  const double target = Luck(level).TargetScore;
  ASSERT_GT(target, 0);
  Lookups::Progress().LevelSpendings.SetValue(target);
  for (int i = 0; i < 20; ++i) EXPECT_EQ(Luck(level).TargetValue, 1);
}
