#include "model/GameTypes.h"

#include "base/Types.h"

namespace Quorvel {

ENUM(GameConstraints, None, NoScoreView, NoComboView, NoComboReward, NoWildCard, ForcedFixedCombos,
     SkipEndgamePU, NoChestView, NoUndo, DoNotRewardEndgameResult, NoSuitArrowInStock, NoMagicWandInStock,
     NoGoldOnCards, ForcePlayableCardWithGold, All)
ENUM(Booster, Plus1, Plus2, Plus3, Plus4, Plus5, Wildcard, WildRed, WildBlack, Gold, Wand, Arrow)
ENUM(WinStreakType, Juggling, FlyingHigh)
ENUM(GameState, Ongoing, Lost, Won)
ENUM(ChestGoldType, Match, Combo, StockReward, GoldSpecial, LevelStar, LevelWon, Ad, LevelLost, MEBonus)
ENUM(CardFeatures, None, Add, Bomb, Cloud, Color, Wildcard, WildcardColor, Connected, Connected2, Gold, Arrow,
     Wand, Swap, Rope, Rope2, Curtain, CurtainSuit, Curtain2Color, Ice, ice2, Dice, SuitOnlyCard, UpDown,
     CardDeck, Seed, SeedMultiColor, CoupleCard, Flame, Moving, DestroyerCard)

}  // namespace Quorvel
