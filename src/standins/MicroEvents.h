#pragma once

#include <initializer_list>
#include <map>
#include <optional>
#include <span>

#include "base/Event.h"
#include "commands/Commands.h"

// Stands for the short quests and bonus periods: none runs. The arithmetic of their effects is the real one.
namespace Quorvel {

struct MicroEvent {
  enum class Goal {
    WinLevels,
    WinLevelsWithoutLosing,
    WinHardLevels,
    WinHardLevelsWithoutLosing,
    MakeClubDonations,
    OpenPiggyBank,
    MakePurchases,
    PayDollar,
    EarnGold,
    PlayWildcards,
    DrawCards,
    EarnStars,
    Earn3Stars,
    Earn4Stars,
    Earn5Stars,
    CompleteCombos,
    GetNewStickers,
    GetStickers,
    FinishSets,
    ClaimStarChest,
    HarvestGarden,
    CompleteWorlds,
    FinishMissions
  };
  enum class Effect {
    ShopSale,
    ShopSaleLimited,
    DiscountEntryFee,
    DiscountWildCard,
    DiscountDrawCard,
    DiscountUndo,
    BonusDrawCard,
    BonusLevelWinGold,
    BonusLevelWinBundle,
    BonusWinGoldStarsPlus3,
    BonusWinGoldStarsPlus4,
    BonusWinGoldStarsPlus5,
    PiggySwapBundle,
    StickerSetRewardSwap
  };
  enum class LevelFilter { None, Any = None, Even, Odd, _5th, _10th, _25th, _50th, _100th, Hard };
};

// What is saved of one micro event.
struct MicroEventSetting {
  bool IsUpgraded = false;

  static void ProgressFor(MicroEvent::Goal, int = 1) {}
  static void ProgressFor(std::initializer_list<MicroEvent::Goal>) {}
  static void UpdateOnLevelLost();
};

struct ActiveMicroEventData;

class MicroEventsManager {
 public:
  using ActiveEvents = std::map<MicroEvent::Effect, std::pair<ActiveMicroEventData, MicroEventSetting>>;

  Event<> MicroEventUpdated;  // one has started
  // Quests with one of these goals that the player has just finished.
  CommandDelegate ShowPossibleCompleteGoals(std::initializer_list<MicroEvent::Goal>) {
    return Commands::None();
  }

  ActiveEvents GetActiveMicroEvents(std::span<const MicroEvent::Effect> effects) const;
  // What is left of a price, as a share: 1 without a discount for the player's level.
  static float GetDiscount(const ActiveEvents& events, MicroEvent::Effect effect);
  // Whether an effect holds on a level; without a number on the player's current one.
  static bool GetLevelFilter(const ActiveMicroEventData& event, std::optional<int> levelNumber = {});
};

}  // namespace Quorvel
