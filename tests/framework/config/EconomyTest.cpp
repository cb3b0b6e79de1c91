#include <gtest/gtest.h>

#include <thread>

#include "base/Files.h"
#include "core/extension/GenericEnumerableExtension.h"
#include "framework/config/BuiltInTexts.h"
#include "framework/config/GameConfiguration.h"
#include "model/definitions/ValidationLevelsFile.h"
#include "model/sampling/Person.h"
#include "tests/framework/config/Facts.h"

// Players of several skills play through all levels with the real rules, prices and rewards, ten levels a
// day. Gold may become scarce, so that a help is a choice; but whoever takes the day's free gifts can pay for
// levels. `test_framework --gtest_filter=Economy.*` prints the gold they usually hold at each tenth level.
namespace Quorvel {
namespace {

struct Kind {
  const char* Name;
  Sampling::Skill Skill;
  bool BuysHelp;  // new stock cards: when few cards are left, and whenever he is rich
  int MostGold;   // that he usually has
};
constexpr Kind kinds[] = {{"good", Sampling::plansAhead, true, 18'000},
                          {"good, never buys", Sampling::plansAhead, false, 25'000},
                          {"average", Sampling::isAverage, true, 12'000},
                          {"weak", Sampling::playsAnyhow, true, 12'000},
                          {"weak, never buys", Sampling::playsAnyhow, false, 14'000}};
constexpr int levelsADay = 10;

struct Life {
  std::vector<int> AtTens;  // gold before each tenth level
  int ShortLevels = 0;      // that he couldn't pay for
  int Attempts = 0;
};

class Regular {
 public:
  Regular(const Kind& kind, const ValidationLevelsFile& levels, std::uint64_t seed)
      : kind_(kind), levels_(levels), dice_(seed) {
    document_.LoadBaseConfig();
    facts_.Gold = Config().startGold;
    Extension::SeedRandom(seed);
  }

  Life Live(int levels, bool takesGifts) {
    for (int number = 1; number <= levels; ++number) {
      if (number % 10 == 0) life_.AtTens.push_back(facts_.Gold);
      if (takesGifts && number % levelsADay == 0) facts_.Gold += GiftsOf(number / levelsADay);
      WinLevel();
    }
    return life_;
  }

 private:
  const GameConfigurationWrapper& Config() const { return *document_.Configuration(); }

  // The gift of the day, and once the garden's harvest and the gold for an ad.
  int GiftsOf(int day) const {
    const auto gift = Config().GetBundleById(fmt::format("daily{}", (day - 1) % 7 + 1));
    const auto& garden = Config().CurrentConfig().refillReward;
    return gift->goods[GoodTypes::Gold] + *garden.factor * (*garden.baseAmount + plants_) +
           *Config().GetCurrentReward().freeGold.ad;
  }

  void WinLevel() {
    const auto level = levels_.GetLevel(facts_.Level);
    double spent = 0;
    bool isShort = false;
    for (bool isWon = false; !isWon;) {
      const int entry = Config().GetCurrentGoldCosts();
      isShort = isShort || facts_.Gold < entry;
      facts_.Gold = std::max(facts_.Gold, entry);  // whoever buys nothing is given what is missing
      ++life_.Attempts;
      const double before = spent;
      const Sampling::Attempt attempt = Play(**level, spent);
      isWon = attempt.IsWon;
      facts_.Gold -= static_cast<int>(spent - before);
      if (isWon) facts_.Gold += static_cast<int>(attempt.Gold);
    }
    life_.ShortLevels += isShort;
    GetStepRewards();
    ++facts_.Level;
  }

  Sampling::Attempt Play(const GameDefinition& definition, double& spent) {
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
    game.artParameter.ArtTuning = Config().art.tuning;
    Game level(game);
    spent += *cost.levelEntry;
    std::size_t bought = 0;
    return Sampling::PlayLevel(level, kind_.Skill, [&] {
      const bool isRich = facts_.Gold > 10'000, isClose = level.Board().CardCount() <= 4;
      if (!kind_.BuysHelp || facts_.Gold <= 2'000 || bought >= (isRich ? 100 : 1) || !(isRich || isClose))
        return false;
      level.DrawNewCards(false, false);
      spent += cost.cardDraw[std::min(bought++, cost.cardDraw.size() - 1)];
      return true;
    });
  }

  // What lies on the map behind the level, and the chest of its stars.
  void GetStepRewards() {
    const ProgressMap::Path& path = Config().GetPath(facts_.Level + 1);
    const int entry = Config().GetProgressMapGoldCostsForLevelIndex(facts_.Level);
    const auto get = [&](const OrderedMap<GoodTypes, double>& reward) {
      if (const double* factor = reward.Find(GoodTypes::Gold))
        facts_.Gold += static_cast<int>(*factor * entry);
      if (const double* plants = reward.Find(GoodTypes::RefillRewardUpgrade))
        plants_ += static_cast<int>(*plants);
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
  int plants_ = 0;  // more than the garden has at first
};

struct Economy : testing::Test {
  static constexpr int lives = 48;  // each with random numbers of its own; the middle one is judged
  Economy() {
    Facts nobody;
    GameConfiguration document(nobody);
    document.LoadBaseConfig();
    const GlobalConfigValues& global = *document.Configuration()->core.globalConfig;
    LevelTuningFile{.boardCombos = {global.normal, global.helping, global.stopping}}.UseBoardCombos();
  }
  std::vector<Life> Live(const Kind& kind, int levelCount, bool takesGifts) {
    std::vector<Life> all(lives);
    std::atomic<std::size_t> next = 0;
    std::vector<std::jthread> workers;
    for (unsigned i = 0; i < std::max(std::thread::hardware_concurrency(), 1U); ++i)
      workers.emplace_back([&] {
        for (std::size_t life = next++; life < lives; life = next++)
          all[life] = Regular(kind, *levels_, life).Live(levelCount, takesGifts);
      });
    workers.clear();
    return all;
  }

 private:
  const BuiltInTexts texts_{GAME_PACKED_FOLDER};
  const std::expected<ValidationLevelsFile, std::string> levels_ =
      ValidationLevelsFile::Open(*Files::Read(GAME_PACKED_FOLDER "/levels/levels.txt"));
};

TEST_F(Economy, BeginnersAreNeverShortOfGold) {
  for (const Kind& kind : kinds) {
    for (const Life& life : Live(kind, 20, false)) EXPECT_EQ(life.ShortLevels, 0) << kind.Name;
  }
}

TEST_F(Economy, WhoTakesHisGiftsHasEnoughGoldAndNeverTooMuch) {
  constexpr int levelCount = 150;
  for (const Kind& kind : kinds) {
    std::vector<Life> all = Live(kind, levelCount, true);
    std::string line = fmt::format("{:<18}", kind.Name);
    for (std::size_t ten = 0; ten < levelCount / 10; ++ten) {
      std::ranges::sort(all, {}, [&](const Life& life) { return life.AtTens[ten]; });
      const int usual = all[lives / 2].AtTens[ten];
      line += fmt::format("{:>6}", usual);
      EXPECT_GT(usual, 2'000) << kind.Name << " before level " << (ten + 1) * 10;
      EXPECT_LT(usual, kind.MostGold) << kind.Name << " before level " << (ten + 1) * 10;
    }
    double shortLevels = 0, attempts = 0;
    for (const Life& life : all) {
      shortLevels += life.ShortLevels;
      attempts += life.Attempts;
    }
    const double count = levelCount * lives;
    EXPECT_LT(shortLevels / count, 0.02) << kind.Name << " can't pay too often";
    fmt::print("{}   short before {:.1f} % of levels, {:.2f} plays a level\n", line,
               shortLevels / count * 100, attempts / count);
  }
}

}  // namespace
}  // namespace Quorvel
