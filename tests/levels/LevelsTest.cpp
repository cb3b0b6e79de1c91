#include <gtest/gtest.h>

#include "base/Files.h"
#include "core/extension/GenericEnumerableExtension.h"
#include "model/definitions/ValidationLevelsFile.h"
#include "model/Game.h"
#include "model/LevelTuningFile.h"
#include "tests/model/Play.h"

using namespace Quorvel;

namespace {

// Taps any card that fits, draws when none does and buys more cards when there are none. Returns how often.
int PurchasesToWin(const GameDefinition& level, const LevelTuning& tuning, std::uint64_t seed) {
  Extension::SeedRandom(seed);
  Random stockSize(seed);
  GameParameters parameters;
  parameters.gameDefinition = &level;
  parameters.stockCardCountRandom = &stockSize;
  parameters.levelTuning = tuning;
  parameters.artParameter.TargetScore = parameters.artParameter.TargetValue = 1;
  parameters.artParameter.IsLowerBoundActive = true;
  parameters.artParameter.GetCurrentScoreDelegate = [] { return 0.0; };
  Game game(std::move(parameters));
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

}  // namespace

// Luck is on the player's side here. A level that still fails more often than not is no fun, and one that can
// get stuck for good is broken.
TEST(Levels, EachIsWonWithoutPurchaseMoreOftenThanNotAndNeverGetsStuck) {
  Complaints complaints;
  const auto tuning = LevelTuningFile::Read(*Files::ReadJson(GAME_ASSETS_FOLDER "/config/levelTuning.json"));
  ASSERT_TRUE(tuning) << tuning.error();
  tuning->UseBoardCombos();
  const auto levels = ValidationLevelsFile::Open(*Files::Read(GAME_PACKED_FOLDER "/levels/levels.txt"));
  ASSERT_TRUE(levels) << levels.error();
  EXPECT_EQ(levels->Count(), 150);
  for (int position = 0; position < levels->Count(); ++position) {
    const auto level = levels->GetLevel(position);
    ASSERT_TRUE(level) << level.error();
    int won = 0;
    for (std::uint64_t seed = 1; seed <= 60; ++seed) {
      const int purchases = PurchasesToWin(**level, tuning->For(position), seed);
      EXPECT_LT(purchases, 100) << "level " << position + 1 << ", " << (*level)->Name << ", seed " << seed;
      won += purchases == 0;
    }
    EXPECT_GT(won, 30) << "level " << position + 1 << ", " << (*level)->Name;
  }
  // A level can use up all cards of one colour.
  std::erase_if(complaints.Lines,
                [](const auto& line) { return line.starts_with("no card is left with number none"); });
}
