#include <gtest/gtest.h>

#include "base/Files.h"
#include "core/extension/GenericEnumerableExtension.h"
#include "framework/config/BuiltInTexts.h"
#include "framework/config/GameConfiguration.h"
#include "model/definitions/ValidationLevelsFile.h"
#include "model/sampling/Person.h"
#include "tests/framework/config/Facts.h"
#include "tests/kit/PackedFolder.h"
#include "tests/kit/WhatShips.h"

// Players of several skills play the first levels with the real rules, prices and rewards, and take no gifts.
// How gold comes and goes after that `build/players month` tells (tests/README.md).
namespace Quorvel {
namespace {

struct Kind {
  const char* Name;
  Sampling::Skill Skill;
  bool BuysHelp;  // new stock cards: when few cards are left, and whenever he is rich
};
constexpr Kind kinds[] = {{"good", Sampling::plansAhead, true},
                          {"good, never buys", Sampling::plansAhead, false},
                          {"average", Sampling::isAverage, true},
                          {"weak", Sampling::playsAnyhow, true},
                          {"weak, never buys", Sampling::playsAnyhow, false}};

class Regular {
 public:
  Regular(const Kind& kind, const ValidationLevelsFile& levels, std::uint64_t seed)
      : kind_(kind), levels_(levels), dice_(seed) {
    document_.LoadBaseConfig();
    facts_.Gold = Config().startGold;
    Extension::SeedRandom(seed);
  }

  // How many of them he can't pay for.
  int Play(int levels) {
    for (int number = 1; number <= levels; ++number) WinLevel();
    return shortLevels_;
  }

 private:
  const GameConfigurationWrapper& Config() const { return *document_.Configuration(); }

  void WinLevel() {
    const auto level = levels_.GetLevel(facts_.Level);
    double spent = 0;
    bool isShort = false;
    for (bool isWon = false; !isWon;) {
      const int entry = Config().GetCurrentGoldCosts();
      isShort = isShort || facts_.Gold < entry;
      facts_.Gold = std::max(facts_.Gold, entry);  // whoever buys nothing is given what is missing
      const double before = spent;
      const Sampling::Attempt attempt = Play(**level, spent);
      isWon = attempt.IsWon;
      facts_.Gold -= static_cast<int>(spent - before);
      if (isWon) facts_.Gold += static_cast<int>(attempt.Gold);
    }
    shortLevels_ += isShort;
    OpenChest();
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

  // With the stars of all levels.
  void OpenChest() {
    facts_.ChestStars += 2;
    const StarChest* chest = Config().GetCurrentStarChest();
    if (!chest || chest->possibleRewardBundleIds.empty() || facts_.ChestStars < *chest->requiredStars) return;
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
  int shortLevels_ = 0;
};

struct Economy : WhatShips, testing::Test {
  Economy() {
    Facts nobody;
    GameConfiguration document(nobody);
    document.LoadBaseConfig();
    const GlobalConfigValues& global = *document.Configuration()->core.globalConfig;
    LevelTuningFile{.boardCombos = {global.normal, global.helping, global.stopping}}.UseBoardCombos();
  }
  const BuiltInTexts texts_{ShippedFolder};
  const std::expected<ValidationLevelsFile, std::string> levels_ =
      ValidationLevelsFile::Open(*Files::Read(std::filesystem::path(ShippedFolder) / "levels/levels.txt"));
};

TEST_F(Economy, BeginnersAreNeverShortOfGold) {
  constexpr std::uint64_t lives = 48;  // each with random numbers of its own
  for (const Kind& kind : kinds) {
    for (std::uint64_t life = 0; life < lives; ++life)
      ASSERT_EQ(Regular(kind, *levels_, life).Play(20), 0)
          << "so many of the first 20 levels can't be paid by who is " << kind.Name
          << ": startGold, prices and rewards decide that";
  }
}

}  // namespace
}  // namespace Quorvel
