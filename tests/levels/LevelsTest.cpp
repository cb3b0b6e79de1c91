#include <gtest/gtest.h>

#include "base/Files.h"
#include "core/extension/GenericEnumerableExtension.h"
#include "model/definitions/ValidationLevelsFile.h"
#include "model/sampling/Person.h"
#include "tests/model/Play.h"

using namespace Quorvel;

namespace {

constexpr int firstDealt = 9;  // the levels before it have prescribed cards, which teach

// Luck is on the player's side.
GameParameters Deal(const GameDefinition& level, const Sampling::LevelValues& values, int position,
                    Random& stockSize) {
  GameParameters parameters;
  parameters.gameDefinition = &level;
  parameters.stockCardCountRandom = &stockSize;
  parameters.levelTuning = values.Tuning.For(position);
  parameters.artParameter.TargetScore = parameters.artParameter.TargetValue = 1;
  parameters.artParameter.ArtTuning = values.Luck;
  parameters.artParameter.IsLowerBoundActive = true;
  parameters.artParameter.GetCurrentScoreDelegate = [] { return 0.0; };
  return parameters;
}

// Taps any card that fits, draws when none does and buys more cards when there are none. Returns how often.
int PurchasesToWin(const GameDefinition& level, const Sampling::LevelValues& values, int position,
                   std::uint64_t seed) {
  Extension::SeedRandom(seed);
  Random stockSize(seed);
  Game game(Deal(level, values, position, stockSize));
  int purchases = 0;
  while (game.State() != GameState::Won && purchases < 100) {
    if (const CardList matches = game.Board().Matches(); !matches.empty()) {
      game.HandleCard(Extension::Random(matches)->Id);
    } else if (!game.Stock().IsEmpty()) {
      game.HandleCard(game.Stock().Top()->Id);
    } else {
      game.DrawNewCards(false, false);
      ++purchases;
    }
  }
  return purchases;
}

// Three cards or more whose numbers follow one another without a gap, in any order. King and ace are
// neighbours.
bool IsStraight(const CardList& cards) {
  constexpr int numbers = 13;
  std::array<bool, numbers> has{};
  int values = 0;
  for (const Card* card : cards) {
    const auto* value = Cast<ValueCard>(card);
    if (!value) continue;
    has[static_cast<std::size_t>(value->Number())] = true;
    ++values;
  }
  int ends = 0;
  for (std::size_t i = 0; i < numbers; ++i) ends += has[i] && !has[(i + 1) % numbers];
  return values >= 3 && ends <= 1;
}

struct Levels : testing::Test {
  const std::expected<Sampling::LevelValues, std::string> Values =
      Sampling::LevelValues::Read(GAME_ASSETS_FOLDER "/config");
  const std::expected<ValidationLevelsFile, std::string> File =
      ValidationLevelsFile::Open(*Files::Read(GAME_PACKED_FOLDER "/levels/levels.txt"));
  Complaints Said;

  void SetUp() override {
    ASSERT_TRUE(Values) << Values.error();
    ASSERT_TRUE(File) << File.error();
    Values->Tuning.UseBoardCombos();
  }
  // A level can use up all cards of one colour.
  void TearDown() override {
    std::erase_if(Said.Lines,
                  [](const auto& line) { return line.starts_with("no card is left with number none"); });
  }
};

}  // namespace

// Luck is on the player's side here. A level that still fails more often than not is no fun, and one that can
// get stuck for good is broken.
TEST_F(Levels, AreWonWithoutPurchaseMoreOftenThanNotAndNeverGetStuck) {
  const Json map = *Files::ReadJson(GAME_ASSETS_FOLDER "/config/gameConfiguration/map.json");
  const Json& lastWorld = map["progressMap"]["paths"].Items().back();
  EXPECT_GE(File->Count(), lastWorld["startLevelIndex"].Int() + lastWorld["levelCount"].Int())
      << "map.json has more levels than there are";
  for (int position = 0; position < File->Count(); ++position) {
    const auto level = File->GetLevel(position);
    ASSERT_TRUE(level) << level.error();
    int won = 0;
    for (std::uint64_t seed = 1; seed <= 60; ++seed) {
      const int purchases = PurchasesToWin(**level, *Values, position, seed);
      EXPECT_LT(purchases, 100) << "level " << position + 1 << ", " << (*level)->Name << ", seed " << seed;
      won += purchases == 0;
    }
    EXPECT_GT(won, 30) << "level " << position + 1 << ", " << (*level)->Name;
  }
}

TEST_F(Levels, OpenAsIfTheDeckWasShuffled) {
  int boards = 0, straights = 0;
  for (int position = firstDealt; position < File->Count(); ++position) {
    const auto level = File->GetLevel(position);
    for (int i = 0; i < 20; ++i, ++boards) {
      const auto seed = static_cast<std::uint64_t>(boards);  // levels that share one get the same deck
      Extension::SeedRandom(seed);
      Random stockSize(seed);
      Game game(Deal(**level, *Values, position, stockSize));
      straights += IsStraight(game.Board().PlayableCards());
    }
  }
  EXPECT_LT(straights, boards / 5) << "their open cards are one straight, of " << boards << " boards";
}

// What a player looks at longest: the board while one draw after another brings nothing.
TEST_F(Levels, AreSeldomOneStraightWhereNothingFitsForLong) {
  int waits = 0, straights = 0;
  for (int position = firstDealt; position < File->Count(); ++position) {
    const auto level = File->GetLevel(position);
    for (std::uint64_t seed = 1; seed <= 20; ++seed) {
      Extension::SeedRandom(seed);
      Random stockSize(seed);
      GameParameters parameters = Deal(**level, *Values, position, stockSize);
      parameters.artParameter = ArtParameter::ForLevel([] { return 1; }, Sampling::UsualTargetFactor,
                                                       ArtSystem::GetTargetValue(0, 1));
      parameters.artParameter.ArtTuning = Values->Luck;
      Game game(std::move(parameters));
      int blank = 0, longest = 0;
      bool isStraight = false;
      for (int taps = 0; taps < 500 && game.State() != GameState::Won; ++taps) {
        if (const Card* card = Sampling::ChooseCard(game, Sampling::isAverage)) {
          game.PlayBoardCard(card->Id);
          continue;
        }
        if (game.Stock().IsEmpty()) break;
        game.DrawStockCard();
        blank = game.Board().HasPlayableMatch() ? 0 : blank + 1;
        const CardList open = game.Board().PlayableCards();
        if (open.size() < 3 || blank <= longest) continue;
        longest = blank;
        isStraight = IsStraight(open);
      }
      waits += longest > 0;
      straights += isStraight;
    }
  }
  EXPECT_LT(straights, waits * 0.42) << "of " << waits;
}

// What measure_levels tells of all levels together, with room for chance.
TEST_F(Levels, KeepTheStockInRhythmAndAreLostNarrowly) {
  double plays = 0, wins = 0, narrow = 0, draws = 0, fitting = 0, dry = 0;
  for (int position = 0; position < File->Count(); ++position) {
    const auto level = File->GetLevel(position);
    for (int seed = 1; seed <= 20; ++seed) {
      const auto play = Sampling::TryLevel(**level, position, *Values, Sampling::isAverage, seed);
      ++plays;
      wins += play.IsWon;
      narrow += !play.IsWon && play.CardsLeft <= 3;
      draws += play.Draws;
      fitting += play.FittingDraws;
      dry += play.LongestBlank >= 5;
    }
  }
  EXPECT_NEAR(wins / plays, 0.55, 0.08);
  EXPECT_GT(fitting / draws, 0.4) << "draws that bring something to play";
  EXPECT_LT(dry / plays, 0.33) << "tries with five draws in a row that bring nothing";
  EXPECT_GT(narrow / (plays - wins), 0.63) << "lost tries with three cards or fewer left";
}
