#include <gtest/gtest.h>

#include <thread>

#include "base/Files.h"
#include "core/extension/GenericEnumerableExtension.h"
#include "framework/config/BuiltInTexts.h"
#include "framework/config/GameConfiguration.h"
#include "model/definitions/ValidationLevelsFile.h"
#include "model/Game.h"
#include "model/sampling/GameExtension.h"
#include "tests/framework/config/Facts.h"

// Players of several skills play through all levels with the real rules, prices and rewards, on what levels,
// worlds and star chests pay alone: no daily reward, no ad, no purchase. `test_framework
// --gtest_filter=Economy.*` prints the gold they hold at the end of each world.
namespace Quorvel {
namespace {

struct Kind {
  const char* Name;
  bool LooksAhead;
  bool BuysHelp;  // new stock cards, when the board is nearly clear
};

struct Life {
  std::vector<int> AtWorlds;  // gold at the end of each world
  int Least = std::numeric_limits<int>::max();
  int UnpaidPlays = 0;
  int Attempts = 0;
};

class Player {
 public:
  Player(const Kind& kind, const ValidationLevelsFile& levels, std::uint64_t seed)
      : kind_(kind), levels_(levels), dice_(seed) {
    document_.LoadBaseConfig();
    facts_.Gold = Config().startGold;
    Extension::SeedRandom(seed);
  }

  Life Live() {
    const int count = Config().GetReleasedLevelsCount();
    while (facts_.Level < count) {
      WinLevel();
      if (Config().GetPathIndex(facts_.Level + 1) != Config().GetPathIndex(facts_.Level))
        life_.AtWorlds.push_back(facts_.Gold);
    }
    return life_;
  }

 private:
  const GameConfigurationWrapper& Config() const { return *document_.Configuration(); }

  void Pay(int gold) {
    facts_.Gold -= gold;
    life_.Least = std::min(life_.Least, facts_.Gold);
  }

  void WinLevel() {
    const auto level = levels_.GetLevel(facts_.Level);
    double spent = 0;
    for (bool isWon = false; !isWon;) {
      const int entry = Config().GetCurrentGoldCosts();
      life_.UnpaidPlays += facts_.Gold < entry;
      ++life_.Attempts;
      const double before = spent;
      const auto played = Play(**level, spent);
      isWon = played.won;
      Pay(static_cast<int>(spent - before));
      if (isWon) facts_.Gold += static_cast<int>(played.gold);
    }
    GetStepRewards();
    ++facts_.Level;
  }

  Sampling::PlayResult Play(const GameDefinition& definition, double& spent) {
    const Cost& cost = Config().GetCurrentCost();
    Random stockSize(static_cast<std::uint64_t>(facts_.Level));
    GameParameters game;
    game.gameDefinition = &definition;
    game.stockCardCountRandom = &stockSize;
    game.levelTuning = Config().GetCurrentLevelTuning();
    game.levelReward = Config().GetCurrentReward().level;
    game.comboReward = Config().CurrentConfig().level.comboReward;
    const double target = 1.5 * *cost.levelEntry;
    game.artParameter = ArtParameter::ForLevel(
        [&spent] { return spent; }, target,
        ArtSystem::GetTargetValue(spent / target,
                                  game.levelTuning.HighestTarget(definition.Board->Cards.size())));
    const Sampling::SampleParameter policy{.PlayType = kind_.BuysHelp && facts_.Gold > 2000
                                                           ? Sampling::PlayType::OnlyBuyDrawCardsOnceWhenClose
                                                           : Sampling::PlayType::DontBuy,
                                           .LooksAhead = kind_.LooksAhead};
    Game level(game);
    return Sampling::PlayWithParameters(level, policy, cost, spent).value();
  }

  // What lies on the map behind the level, and the chest of its stars.
  void GetStepRewards() {
    const ProgressMap::Path& path = Config().GetPath(facts_.Level + 1);
    const int entry = Config().GetProgressMapGoldCostsForLevelIndex(facts_.Level);
    const auto get = [&](const OrderedMap<GoodTypes, double>& reward) {
      if (const double* factor = reward.Find(GoodTypes::Gold))
        facts_.Gold += static_cast<int>(*factor * entry);
    };
    if (const auto* step = path.rewards.Find(facts_.Level)) get(*step);
    if (facts_.Level == path.startLevelIndex + path.levelCount - 1) get(path.completionReward);
    facts_.ChestStars += 2;
    const StarChest* chest = Config().GetCurrentStarChest();
    if (!chest || facts_.ChestStars < *chest->requiredStars) return;
    const auto& ids = chest->possibleRewardBundleIds;
    const auto bundle =
        Config().GetBundleById(ids[static_cast<std::size_t>(dice_.Next(static_cast<int>(ids.size())))]);
    document_.Configuration()->IncreaseStarChest();
    if (const int* gold = bundle->goods.Find(GoodTypes::Gold)) facts_.Gold += *gold;
  }

  const Kind& kind_;
  const ValidationLevelsFile& levels_;
  Random dice_;
  Facts facts_;
  GameConfiguration document_{facts_};
  Life life_;
};

TEST(Economy, GoldNeitherRunsDryNorPilesUp) {
  const BuiltInTexts texts(GAME_PACKED_FOLDER);
  const auto levels = ValidationLevelsFile::Open(*Files::Read(GAME_PACKED_FOLDER "/levels/levels.txt"));
  ASSERT_TRUE(levels);
  Facts nobody;
  GameConfiguration document(nobody);
  document.LoadBaseConfig();
  const GlobalConfigValues& global = *document.Configuration()->core.globalConfig;
  LevelTuningFile{.boardCombos = {global.normal, global.helping, global.stopping}}.UseBoardCombos();
  constexpr Kind kinds[] = {{"taps anything", false, false},
                            {"taps anything and buys", false, true},
                            {"looks ahead", true, false},
                            {"looks ahead and buys", true, true}};
  constexpr int lives = 16;
  for (const Kind& kind : kinds) {
    std::vector<Life> all(lives);
    {
      std::vector<std::jthread> workers;
      for (int i = 0; i < lives; ++i)
        workers.emplace_back([&, i] {
          all[static_cast<std::size_t>(i)] = Player(kind, *levels, static_cast<std::uint64_t>(i)).Live();
        });
    }
    std::string line = fmt::format("{:<24}", kind.Name);
    for (std::size_t world = 0; world < all.front().AtWorlds.size(); ++world) {
      std::ranges::sort(all, {}, [&](const Life& life) { return life.AtWorlds[world]; });
      const int usual = all[lives / 2].AtWorlds[world];
      line += fmt::format("{:>7}", usual);
      EXPECT_GT(usual, 3'000) << kind.Name << " at the end of world " << world + 1;
      // Whoever never buys anything saves up more.
      EXPECT_LT(usual, kind.BuysHelp ? 25'000 : 32'000) << kind.Name << " at the end of world " << world + 1;
    }
    int least = std::numeric_limits<int>::max(), attempts = 0;
    for (const Life& life : all) {
      least = std::min(least, life.Least);
      attempts += life.Attempts;
      EXPECT_EQ(life.UnpaidPlays, 0) << kind.Name << " stands before a Play button that can't be paid";
    }
    fmt::print("{}   least {:>6}, {:.2f} plays a level\n", line, least, attempts / 150.0 / lives);
  }
}

}  // namespace
}  // namespace Quorvel
