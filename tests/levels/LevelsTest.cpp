#include <gtest/gtest.h>

#include "base/Files.h"
#include "core/extension/GenericEnumerableExtension.h"
#include "model/definitions/LevelsFile.h"
#include "model/Game.h"
#include "model/LevelTuningFile.h"
#include "tests/model/Play.h"

using namespace Quorvel;

namespace {

// Taps any card that fits and draws when none does. Buys nothing and takes nothing back.
bool WinsAtOnce(const GameDefinition& level, const LevelTuning& tuning, std::uint64_t seed) {
  Testing::Repeat(seed);
  Random stockSize(seed);
  GameParameters parameters;
  parameters.gameDefinition = &level;
  parameters.stockCardCountRandom = &stockSize;
  parameters.levelTuning = tuning;
  parameters.artParameter.TargetScore = parameters.artParameter.TargetValue = 1;
  parameters.artParameter.IsLowerBoundActive = true;
  parameters.artParameter.GetCurrentScoreDelegate = [] { return 0.0; };
  Game game(std::move(parameters));
  for (int action = 0; action < 500 && game.State() != GameState::Won; ++action) {
    if (const CardList matches = game.Board().Matches(); !matches.empty()) {
      game.PlayBoardCard(Extension::Random(matches)->Id);
    } else if (game.Stock().IsEmpty()) {
      return false;
    } else {
      game.DrawStockCard();
    }
  }
  EXPECT_EQ(game.State(), GameState::Won) << level.Name << " never ends with seed " << seed;
  return game.State() == GameState::Won;
}

}  // namespace

// Half of the plays may fail: a level that needs more luck than that is no fun.
TEST(Levels, EachCanBeWonWithoutBuyingAnything) {
  Testing::Complaints complaints;
  const auto tuning = LevelTuningFile::Read(*Files::Read(GAME_ASSETS_FOLDER "/config/levelTuning.json"));
  ASSERT_TRUE(tuning) << tuning.error();
  tuning->UseBoardCombos();
  const auto levels = LevelsFile::Open(*Files::Read(GAME_PACKED_FOLDER "/levels/levels.txt"));
  ASSERT_TRUE(levels) << levels.error();
  EXPECT_EQ(levels->Count(), 150);
  for (int position = 0; position < levels->Count(); ++position) {
    const auto level = levels->GetLevel(position);
    ASSERT_TRUE(level) << level.error();
    int won = 0;
    for (std::uint64_t seed = 1; seed <= 40; ++seed) won += WinsAtOnce(**level, tuning->For(position), seed);
    EXPECT_GE(won, 20) << "level " << position + 1 << ", " << (*level)->Name;
  }
}
