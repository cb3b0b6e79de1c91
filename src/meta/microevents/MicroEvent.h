#pragma once

#include "base/OrderedMap.h"
#include "core/types/PopupLink.h"
#include "core/types/RewardTypes.h"
#include "meta/triggers/TriggerConfigurable.h"

namespace Quorvel {

class MicroEventSetting;
struct Bundle;

struct MicroEventKinds {
  // What is counted.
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
    ShopSale,                // `bonusBundles`: a product of the shop, and the bundle that comes on top
    ShopSaleLimited,         // the same, for so many purchases
    DiscountEntryFee,        // the share that is taken off: 0.25 is a quarter
    DiscountWildCard,        // the same
    DiscountDrawCard,        // the same
    DiscountUndo,            // the same
    BonusDrawCard,           // one more card, whatever the value
    BonusLevelWinGold,       // the share of the level's gold that comes on top
    BonusLevelWinBundle,     // `bonusBundles`: the first name is the bundle
    BonusWinGoldStarsPlus3,  // as BonusLevelWinGold, from three stars on
    BonusWinGoldStarsPlus4,  // the same from four on
    BonusWinGoldStarsPlus5,  // and with five
    PiggySwapBundle,         // `bonusBundles`: the piggy bank's bundle, and the one that is sold instead
    StickerSetRewardSwap     // `bonusBundles`: a page of the album ("set4"), and the bundle that it pays
  };
  // The levels on which an effect holds.
  enum class LevelFilter { None, Any = None, Even, Odd, _5th, _10th, _25th, _50th, _100th, Hard };

  using BonusBundles = OrderedMap<std::string, std::string>;
};

struct GoalConfig {
  std::optional<MicroEventKinds::Goal> goal;
  std::optional<ChestType> chestType;
  float target = 0;
  float targetParameter = 0;  // the price tier that a purchase must exceed
  std::string rewardBundleId, upgradedRewardBundleId;
  int repeatCount = 0;  // how often it pays; below 0 as often as it is reached
};
struct EffectConfig {
  std::optional<MicroEventKinds::LevelFilter> levelFilter = MicroEventKinds::LevelFilter::None;
  std::optional<MicroEventKinds::Effect> effect;
  float effectValue = 0, upgradeEffectValue = 0;
  std::optional<MicroEventKinds::BonusBundles> bonusBundles, upgradedBonusBundles;

  float GetEffectValue(const MicroEventSetting& setting) const;
};

// A quest, or a time with better prices and rewards: some of both. Once the player has bought something that
// is dear enough, the upgraded half of each pair holds.
class MicroEvent : public TriggerConfigurable, public MicroEventKinds {
 public:
  std::vector<std::string> microEventGroups;
  std::vector<EffectConfig> effects;
  std::optional<GoalConfig> goal;
  std::string skin, upgradeSkin;  // the names of its pictures
  bool showPopup = false, showIcon = false;
  bool hideBundlePreview = false, hideProgressBar = false;
  PopupLink popupLink = PopupLink::None;
  bool isChained = false;             // starts only after the quest that names it
  std::string chainedME;              // the id of the quest that follows
  std::optional<int> questRunsCount;  // of the last quest of a chain: how often the chain runs; -1 for ever
  int announcerNumericId = 0;         // of the quest that announces the chain
  int minTier = 0;                    // the price tier that upgrades it; below 1 none does
  std::string textTopTag, textBottomTag, rewardTag;

  bool IsValid() const override;
  const std::string& Skin(const MicroEventSetting& setting) const;
  const std::string& GoalRewardBundleId(const MicroEventSetting& setting) const;  // it must have a goal
  std::shared_ptr<Bundle> GoalReward(const MicroEventSetting& setting) const;     // or none
  bool IsFor(Goal wanted) const { return goal && goal->goal == wanted; }
  bool SharesEffectWith(const MicroEvent& other) const;

 private:
  mutable bool isFaultReported_ = false;  // it is asked all the time
};

}  // namespace Quorvel
