#include <gtest/gtest.h>

#include "base/Log.h"
#include "model/dealing/ArtSystem.h"
#include "model/dealing/CardAssigner.h"
#include "tests/kit/Complaints.h"

using namespace Quorvel;

namespace {

struct LevelFile {
  double Drawn = 0, Stock = 10, Spent = 0, Cleared = 0;
  ArtParameter Parameter() {
    return {.GetCurrentXDelegate = [this] { return Drawn; },
            .GetMaximumXDelegate = [this] { return Stock; },
            .GetCurrentScoreDelegate = [this] { return Spent; },
            .GetCurrentValueDelegate = [this] { return Cleared; },
            .TargetScore = 100,
            .TargetValue = 0.8,
            .IsLowerBoundActive = true,
            .IsUpperBoundActive = true,
            .UpperBoundDeactivationScore = 100};
  }
};

int Share(ArtSystem& system, ArtForceType type) {  // in percent
  int hits = 0;
  for (int i = 0; i < 10000; ++i) hits += system.GetForceType() == type;
  return (hits + 50) / 100;
}

}  // namespace

TEST(DrawLuck, CorridorIsNarrowAtBothEndsAndWideInTheMiddle) {
  LevelFile level;
  level.Drawn = 5;
  ArtSystem system(level.Parameter());
  EXPECT_DOUBLE_EQ(*system.CurrentLowerBoundValue, 0.1);
  EXPECT_DOUBLE_EQ(system.CurrentOutputValue, 0.4);
  EXPECT_DOUBLE_EQ(*system.CurrentUpperBoundValue, 0.7);
  level.Drawn = 10;
  system.UpdateValues();
  EXPECT_DOUBLE_EQ(*system.CurrentLowerBoundValue, 0.8);
  EXPECT_DOUBLE_EQ(*system.CurrentUpperBoundValue, 0.8);
}

TEST(DrawLuck, HoldsBackAboveTheCorridorUntilHalfwayBackToTheMiddle) {
  LevelFile level;
  level.Drawn = 5;
  ArtSystem system(level.Parameter());
  level.Cleared = 0.71;
  EXPECT_EQ(system.GetForceType(), ArtForceType::Fall);  // entered without a roll
  level.Cleared = 0.56;                                  // the threshold lies at 0.55
  EXPECT_NEAR(Share(system, ArtForceType::Fall), 75, 3);
  level.Cleared = 0.54;
  EXPECT_EQ(system.GetForceType(), ArtForceType::None);
  level.Cleared = 0.05;
  EXPECT_EQ(system.GetForceType(), ArtForceType::Climb);
  EXPECT_NEAR(Share(system, ArtForceType::Climb), 40, 3);
  level.Cleared = 0.71;
  level.Spent = 100;  // the player has paid: the upper edge is gone for good
  EXPECT_EQ(system.GetForceType(), ArtForceType::None);
  EXPECT_FALSE(system.CurrentUpperBoundValue);
}

TEST(DrawLuck, ForcesNothingWhileTheLevelIsStillEmpty) {
  LevelFile level;
  level.Stock = 0;
  level.Cleared = std::numeric_limits<double>::quiet_NaN();
  ArtSystem system(level.Parameter());
  EXPECT_EQ(system.GetForceType(), ArtForceType::None);
  EXPECT_FALSE(system.ShouldDrawSpecialCard());
}

TEST(DrawLuck, GrantsAtMostOneLuckyCard) {
  LevelFile level;
  level.Drawn = 9;
  level.Cleared = 0.1;
  ArtParameter parameter = level.Parameter();
  parameter.ArtSpecialTuning = ArtSpecialTuning{.AllowChance = {{1, 0}}};
  ArtSystem system(parameter);
  int granted = 0;
  for (int i = 0; i < 100; ++i) granted += system.ShouldDrawSpecialCard();
  EXPECT_EQ(granted, 1);
  EXPECT_EQ(system.LuckyDraws(), 1);
  parameter.ArtSpecialTuning->AllowChance.clear();
  EXPECT_FALSE(ArtSystem(parameter).ShouldDrawSpecialCard());
}

TEST(DrawLuck, BuyingCardsRaisesTheTarget) {
  LevelFile level;
  level.Cleared = 0.6;
  ArtSystem system(level.Parameter());
  system.RecalculateTargetValue();
  EXPECT_GE(system.TargetValue, 0.8);
  EXPECT_LE(system.TargetValue, 1.0);
  level.Spent = 100;
  system.RecalculateTargetValue();
  EXPECT_EQ(system.TargetValue, 1);
}

TEST(DrawLuck, ChancesFollowTheSpend) {
  const ArtTuning tuning;
  EXPECT_DOUBLE_EQ(tuning.GetFallChance(0.25), 0.725);
  EXPECT_DOUBLE_EQ(tuning.GetFallChance(2), 0.65);
  EXPECT_DOUBLE_EQ(tuning.GetClimbChance(0.75), 0.625);
  const std::vector<DoubleTuple> steps = {{0.05, 0}, {0.25, 0.0625}};
  EXPECT_EQ(Mathd::InBetween(steps, 0.0625), 0.25);
  EXPECT_EQ(Mathd::InBetween(steps, -1), 0.05);
  EXPECT_DOUBLE_EQ(Mathd::Lerp(std::span(steps), 0.03125), 0.15);
  EXPECT_TRUE(std::isnan(Mathd::InBetween({}, 1)));
}

TEST(DrawLuck, TargetOfANewLevelStaysInItsRange) {
  EXPECT_EQ(ArtSystem::GetTargetValue(1, 0.1), 1);
  EXPECT_EQ(ArtSystem::GetTargetValue(0.5, 0.2), 0.35);
  for (int i = 0; i < 1000; ++i) {
    const double target = ArtSystem::GetTargetValue(0, 0.9);
    EXPECT_TRUE(target == 0.9 || (target >= 0.35 && target <= 0.85)) << target;
  }
}

TEST(Dealing, NamesTheKindOfCardThatIsNotDealt) {
  Complaints heard;
  CardArena arena;
  CardAssigner assigner(arena, {}, {}, GameConstraints::None);
  HoneyCard honey(std::make_shared<HoneyCardDefinition>());
  EXPECT_EQ(assigner.AssignBoardCard(&honey), &honey);
  EXPECT_EQ(heard.TakeAll(),
            (std::vector<std::string>{"The type HoneyCard is not yet supported for AssignBoardCard"}));
}
