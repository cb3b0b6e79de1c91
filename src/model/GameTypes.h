#pragma once

#include <cstdint>

// Enumerations of the level as a whole, which the screen, the boosters and the level outcome share.
namespace Quorvel {

// What a level switches off. A set of flags.
enum class GameConstraints : std::int32_t {
  None = 0,
  NoScoreView = 1,
  NoComboView = 2,
  NoComboReward = 4,  // a full bucket gives nothing and never advances
  NoWildCard = 8,
  ForcedFixedCombos = 16,  // combo lengths 4, 4, then 5
  SkipEndgamePU = 32,
  NoChestView = 64,
  NoUndo = 128,
  DoNotRewardEndgameResult = 256,
  NoSuitArrowInStock = 512,
  NoMagicWandInStock = 1024,
  NoGoldOnCards = 2048,              // and the cards left at a win pay nothing
  ForcePlayableCardWithGold = 4096,  // at least one card that is open at the start carries gold
  All = -1
};
constexpr GameConstraints operator|(GameConstraints a, GameConstraints b) {
  return static_cast<GameConstraints>(static_cast<std::int32_t>(a) | static_cast<std::int32_t>(b));
}
constexpr bool Has(GameConstraints set, GameConstraints flag) {
  return (static_cast<std::int32_t>(set) & static_cast<std::int32_t>(flag)) ==
         static_cast<std::int32_t>(flag);
}

// Won by a win streak and used at the start of a level. PlusN adds N cards to the stock.
enum class Booster { Plus1, Plus2, Plus3, Plus4, Plus5, Wildcard, WildRed, WildBlack, Gold, Wand, Arrow };

// How the boosters come onto the board.
enum class WinStreakType { Juggling, FlyingHigh };

enum class GameState { Ongoing, Lost, Won };

// Where gold in the chest came from.
enum class ChestGoldType {
  Match,
  Combo,
  StockReward,
  GoldSpecial,
  LevelStar,
  LevelWon,
  Ad,
  LevelLost,
  MEBonus
};

// Kinds of special content that a level shows.
enum class CardFeatures {
  None,
  Add,
  Bomb,
  Cloud,
  Color,
  Wildcard,
  WildcardColor,
  Connected,
  Connected2,
  Gold,
  Arrow,
  Wand,
  Swap,
  Rope,
  Rope2,
  Curtain,
  CurtainSuit,
  Curtain2Color,
  Ice,
  ice2,
  Dice,
  SuitOnlyCard,
  UpDown,
  CardDeck,
  Seed,
  SeedMultiColor,
  CoupleCard,
  Flame,
  Moving,
  DestroyerCard
};

}  // namespace Quorvel
