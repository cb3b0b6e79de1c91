#include <gtest/gtest.h>

#include "model/sampling/GameExtension.h"
#include "model/sampling/GameSampler.h"
#include "tests/model/Play.h"

using namespace Quorvel;
using namespace Quorvel::Sampling;
using Quorvel::Testing::BoardBuilder;
using Quorvel::Testing::Complaints;

namespace {

// Nothing thaws its last card.
std::shared_ptr<GameDefinition> FrozenLevel() {
  BoardBuilder board;
  for (int i = 0; i < 4; ++i) board.Add();
  board.Add().IceStrength = 1;
  auto level = std::make_shared<GameDefinition>();
  level->Name = "frozen";
  level->Board = board.Board;
  return level;
}

// Plays of any card that the stock offers sooner or later.
std::shared_ptr<GameDefinition> EasyLevel() {
  BoardBuilder board;
  for (int i = 0; i < 6; ++i) board.Add();
  auto level = std::make_shared<GameDefinition>();
  level->Name = "easy";
  level->Board = board.Board;
  return level;
}

struct SamplingTest : testing::Test {
  SamplingTest() {
    GameSampler::CurrentCost = {.levelEntry = 10, .wildcard = 7, .cardDraw = {3, 4}};
    GameSampler::CurrentLevelTuning = {};
  }
  ~SamplingTest() override { GameSampler::CurrentCost = {}; }
};

}  // namespace

TEST_F(SamplingTest, AnEconomyRunCountsEveryEntryAndPurchaseUntilAWin) {
  const auto result = GameSampler::SampleLevel(EasyLevel(), {.SampleAmount = 60,
                                                             .ThreadCount = 4,
                                                             .SampleType = SampleType::EconomyVerification,
                                                             .PlayType = PlayType::OnlyBuyDrawCardsOnce})
                          .get();
  EXPECT_EQ(result->Count(), 60);
  EXPECT_EQ(result->ExceptionRate(), 0);
  for (const double spent : result->CustomResults.results) {
    const int rest = static_cast<int>(spent) % 10;  // entries cost 10, and each play buys once at most
    EXPECT_GE(spent, 10);
    EXPECT_EQ(rest % 3, 0) << spent;
  }
}

TEST_F(SamplingTest, ALevelThatNobodyCanWinEndsItsSamplesWithAnError) {
  Complaints complaints;  // every failed sample is logged
  const auto level = FrozenLevel();
  const auto bought = GameSampler::SampleLevel(level, {.SampleAmount = 3,
                                                       .ThreadCount = 1,
                                                       .SampleType = SampleType::EconomyVerification,
                                                       .PlayType = PlayType::BuyDrawCardsUntilWon})
                          .get();
  EXPECT_EQ(bought->exceptions, std::vector<std::string>(3, "Can Not Win"));
  EXPECT_EQ(bought->count, 0);

  const SampleParameter completion{
      .SampleAmount = 3, .ThreadCount = 1, .PlayType = PlayType::BuyWildcardsUntilWon};
  EXPECT_EQ(GameSampler::SampleLevelForCompletion(completion, {}, *level)->CanWinChangedFlag, std::nullopt);
  level->CanWin = true;
  EXPECT_EQ(GameSampler::SampleLevelForCompletion(completion, {}, *level)->CanWinChangedFlag, false);
  complaints.Lines.clear();
}

TEST(ResultListTest, DescribesItsResults) {
  ResultList list{.results = {4, 1, 3, 2}};
  EXPECT_DOUBLE_EQ(list.Percentile(0.5), 2.5);
  EXPECT_DOUBLE_EQ(list.Percentile(1), 4);
  EXPECT_TRUE(std::isnan(list.Target(0.9)));
  list = {.results = {0.7, 0.75, 0.8, 0.9}, .definedTarget = 0.8};
  EXPECT_DOUBLE_EQ(list.Target(0.9), 0.5);  // 0.72 to 0.88
  EXPECT_TRUE(std::isnan(ResultList().Average()));
}

TEST(GoldCosts, RoundHalvesToTheEvenNeighbour) {
  const Cost cost{.levelEntry = 5};
  EXPECT_EQ(GetCurrentGoldCosts({.IsCrownRunLevel = true, .CrownRunFactor = 1.5}, cost), 8);
  EXPECT_EQ(GetCurrentGoldCosts({.IsCrownRunLevel = true, .CrownRunFactor = 1.3}, cost), 6);
  EXPECT_EQ(GetCurrentGoldCosts({.CrownRunFactor = 1.3}, cost), 5);
}
