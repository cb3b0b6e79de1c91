#include "base/Files.h"
#include "model/LevelTuningFile.h"
#include "model/sampling/GameExtension.h"
#include "model/sampling/GameSampler.h"
#include "tests/model/RandomBoard.h"

using namespace Quorvel;
using namespace Quorvel::Sampling;
using namespace Quorvel::Testing;

namespace {

struct Sampled {
  GameDefinition Definition;
  GameSampler Sampler;

  Sampled() {
    Definition.Name = "pond";
    Sampler.CurrentCost = {.levelEntry = 10, .wildcard = 1000, .undo = {1}, .cardDraw = {100, 200}};
    Sampler.Seed = 1;
  }
  Sampled& With(BoardBuilder board) {
    Definition.Board = std::move(board.Board);
    return *this;
  }
  SampleResult Run(SampleParameter parameter) const {
    parameter.SampleAmount = 20;
    return Sampler.SampleGame(parameter, {.Name = Definition.Name}, Definition);
  }
};

BoardBuilder Rows(int cards) {
  BoardBuilder board;
  for (int i = 0; i < cards; ++i) board.Add(i + 5 < cards ? std::vector{i + 5} : std::vector<int>());
  return board;
}

BoardBuilder NeverCleared() {
  BoardBuilder board = Rows(10);
  board.Add<LockCardDefinition>();
  return board;
}

}  // namespace

TEST(Sampler, StatisticsOfItsResults) {
  ResultList list{.definedTarget = 0.8};
  for (const double value :
       {list.Min(), list.Max(), list.Average(), list.StdDev(), list.Percentile(0.5), list.Target(0.9)})
    EXPECT_TRUE(std::isnan(value));
  list.results = {5};
  EXPECT_EQ(list.Percentile(0.5), 5);
  list.results = {4, 2, 3, 1};
  EXPECT_EQ(list.Percentile(0.5), 2.5);
  EXPECT_EQ(list.Percentile(1), 4);
  list.results = {0.7, 0.75, 0.8, 0.9};
  EXPECT_EQ(list.Target(0.9), 0.5);  // within 0.72 and 0.88
}

TEST(Sampler, CrownRunEntryCostsRoundHalvesToEven) {
  SampleParameter parameter{.IsCrownRunLevel = true, .CrownRunFactor = 1.5};
  EXPECT_EQ(GetCurrentGoldCosts(parameter, {.levelEntry = 5}), 8);
  parameter.CrownRunFactor = 1.3;
  EXPECT_EQ(GetCurrentGoldCosts(parameter, {.levelEntry = 5}), 6);
  EXPECT_EQ(GetCurrentGoldCosts(parameter, {}), std::nullopt);
}

TEST(Sampler, BuysAsItsPolicySays) {
  Complaints complaints;
  const Sampled never = std::move(Sampled().With(NeverCleared()));
  struct Case {
    PlayType Policy;
    double CloseClearance;
    double Spent;  // in one play
    std::string Error;
  };
  for (const auto& [policy, closeClearance, spent, error] :
       {Case{PlayType::DontBuy, 0, 10}, Case{PlayType::OnlyBuyDrawCardsOnce, 0, 110},
        Case{PlayType::OnlyBuyDrawCardsOnceWhenClose, 0, 110},
        Case{PlayType::OnlyBuyDrawCardsOnceWhenClose, 1, 10}, Case{PlayType::OnlyBuyWildcardOnce, 0, 1010},
        Case{PlayType::OnlyBuyWildcardOnceWhenClose, 1, 10},
        Case{PlayType::BuyDrawCardsUntilWon, 0, 10 + 100 + 100 * 200, "Can Not Win"},
        Case{PlayType::BuyWildcardsUntilWon, 0, 10 + 101 * 1000, "Can Not Win"}}) {
    TestGame test(never.Definition.Board);
    double spending = 0;
    const auto played =
        PlayWithParameters(test.Start(), {.PlayType = policy, .CloseClearance = closeClearance},
                           never.Sampler.CurrentCost, spending);
    EXPECT_EQ(spending, spent) << NameOf(policy);
    EXPECT_EQ(played ? "" : played.error(), error);
    EXPECT_FALSE(played && (played->won || played->clearance == 1));
  }
}

TEST(Sampler, LetsFlamesWanderAsOftenAsItIsTold) {
  BoardBuilder board = Rows(20);
  for (const auto& card : board.Board->Cards | std::views::drop(5)) card->FlameStrength = 1;
  Sampled sampled = std::move(Sampled().With(std::move(board)));
  const auto clearances = [&](std::optional<int> actions) {
    sampled.Sampler.ActionCountToFlameMove = actions;
    return sampled.Run({}).CustomResults.results;
  };
  EXPECT_EQ(clearances({}), clearances(3));
  EXPECT_NE(clearances(1), clearances(3));
}

TEST(Sampler, PaysForEveryPlayUntilOneIsWon) {
  const SampleResult result = Sampled().With(Rows(20)).Run({.SampleType = SampleType::EconomyVerification});
  EXPECT_EQ(result.count, 20);
  EXPECT_GT(result.plays, 20);
  EXPECT_EQ(result.CustomResults.Average(), 10.0 * result.plays / 20);

  Complaints complaints;
  const SampleResult never =
      Sampled().With(NeverCleared()).Run({.SampleType = SampleType::EconomyVerification});
  EXPECT_EQ(never.ExceptionRate(), 1) << "it must not play for ever";
  EXPECT_EQ(complaints.Take(), "Sampling pond: Can Not Win");
}

TEST(Sampler, CountsThePurchasesThatAWinTakes) {
  const SampleResult result = Sampled().With(Rows(40)).Run({.SampleType = SampleType::RequiredDrawsClearance,
                                                            .PlayType = PlayType::BuyDrawCardsUntilWon,
                                                            .StartDrawCountsClearance = -1});
  EXPECT_GT(result.DrawsResults.Max(), 1);
  for (std::size_t i = 0; i < 20; ++i) {
    const double bought = result.DrawsResults.results.at(i);
    EXPECT_EQ(result.CustomResults.results.at(i), 10 + (bought > 0 ? 200 * bought - 100 : 0));
  }
}

TEST(Sampler, ResultsDontDependOnThreads) {
  Complaints complaints;
  for (std::uint64_t seed = 1; seed <= 20; ++seed) {
    Random random(seed);
    Sampled level;
    level.Definition.Board = RandomBoard(random).Make(seed % 2 == 0);  // with every kind of card
    SampleParameter parameter{.SampleType = SampleType::RequiredDrawsClearance,
                              .PlayType = PlayType::BuyWildcardsUntilWon,
                              .StockCardCountSeed = 3};
    parameter.ThreadCount = 1;
    SampleResult one = level.Run(parameter);
    parameter.ThreadCount = 4;
    SampleResult four = level.Run(parameter);
    four.SampleParameter.ThreadCount = 1;
    EXPECT_EQ(one.ToString(), four.ToString()) << "seed " << seed;
    EXPECT_GT(one.Count(), 0);
  }
  complaints.Lines.clear();  // boards this crowded can use up all red cards of the deck
}

// Without a screen much is left out that only players see.
TEST(Sampler, LevelsGoOnAsTheyDoOnScreen) {
  Complaints complaints;
  for (std::uint64_t seed = 1; seed <= 100; ++seed) {
    Random random(seed);
    TestGame test(RandomBoard(random).Make(seed % 2 == 0));
    const auto play = [&] {
      Extension::SeedRandom(seed);
      test.StockSize = Random(seed);
      Game& game = test.Start();
      double spending = 0;
      const auto played = PlayWithParameters(game, {.PlayType = PlayType::OnlyBuyDrawCardsOnce},
                                             {.levelEntry = 1, .cardDraw = {1}}, spending);
      return std::tuple(played->won, played->clearance, played->score, played->gold,
                        Extension::Rand().Next(1'000'000));  // as much chance was used up
    };
    const auto onScreen = play();
    test.Parameters.viewQueue = nullptr;
    EXPECT_EQ(play(), onScreen) << "seed " << seed;
  }
  complaints.Lines.clear();  // boards this crowded can use up all red cards of the deck
}

TEST(Sampler, SaysWhenALevelIsWronglyMarkedAsWinnable) {
  Complaints complaints;
  Sampled never, easy;
  never.With(NeverCleared()).Definition.CanWin = true;
  easy.With(Rows(15)).Definition.CanWin = false;
  const SampleParameter wildcards{.SampleAmount = 20, .PlayType = PlayType::BuyWildcardsUntilWon};
  const auto check = [&](const Sampled& level) {
    return level.Sampler.SampleLevelForCompletion(wildcards, {}, level.Definition).CanWinChangedFlag;
  };
  EXPECT_EQ(check(never), false);
  EXPECT_EQ(complaints.Take(), "Sampling : Can Not Win");
  EXPECT_EQ(check(easy), true);
  easy.Definition.CanWin = true;
  EXPECT_EQ(check(easy), std::nullopt);
}

TEST(Sampler, ReadsLevelFiles) {
  Complaints complaints;
  const auto path = std::filesystem::temp_directory_path() / fmt::format("pond-{}.json", getpid());
  Sampled never;
  never.With(NeverCleared()).Definition.CanWin = true;
  const auto sample = [&](bool canWin) {
    return never.Sampler.SampleLevel(path, {.SampleAmount = 3}, canWin).get();
  };
  EXPECT_ANY_THROW(sample(true));
  EXPECT_NE(complaints.Take().find("does not exist"), std::string::npos);

  ASSERT_TRUE(Files::Write(path, ToJson(never.Definition, SolitaireJsonSettings::Setting()).Write()));
  const SampleResult plain = sample(false), completion = sample(true);
  std::filesystem::remove(path);
  EXPECT_EQ(plain.Count(), 3);
  EXPECT_EQ(plain.LevelParameter.Name, path.stem());
  EXPECT_EQ(completion.Count(), 250) << "it takes no parameters";
  EXPECT_EQ(completion.CanWinChangedFlag, false);
  complaints.Lines.clear();
}

TEST(LevelTuningFile, HigherRowsChangeOnlyWhatTheySay) {
  const auto file = LevelTuningFile::Read(*Json::Parse(R"({"levelTuning": [
    {"minLevel": 20, "hitOnCardDraw": [0.2], "stockSameCardRejectChance": []},
    {"minLevel": 20, "hitOnCardDraw": [0.3], "remainingCardsCount": 0},
    {"minLevel": 0, "hitOnCardDraw": [0.1], "stockSameCardRejectChance": [0.5], "remainingCardsCount": 4}]})"));
  ASSERT_TRUE(file) << file.error();
  EXPECT_EQ(file->For(19).hitOnCardDraw, std::vector{0.1});
  const LevelTuning tuning = file->For(20);
  EXPECT_EQ(tuning.hitOnCardDraw, std::vector{0.2});
  EXPECT_EQ(tuning.stockSameCardRejectChance, std::vector{0.5});
  EXPECT_EQ(tuning.remainingCardsCount, 0);
}

TEST(LevelTuningFile, TheGamesOwnFilePricesEverything) {
  const auto document = Files::ReadJson("assets/config/levelTuning.json");
  ASSERT_TRUE(document) << document.error();
  const auto file = LevelTuningFile::Read(*document);
  ASSERT_TRUE(file) << file.error();
  const Cost& cost = file->cost;
  EXPECT_TRUE(cost.levelEntry && cost.wildcard && !cost.undo.empty() && !cost.cardDraw.empty());
  const auto typo = LevelTuningFile::Read(*Json::Parse(R"({"levelTuning": [{"minLvl": 3}]})"));
  ASSERT_FALSE(typo);
  EXPECT_NE(typo.error().find("minLvl"), std::string::npos) << typo.error();
}
