/*
 * Checks quests and offers from the configuration, and picks which half of their paired values
 * holds for a player. The choice hangs on IsUpgraded in the MicroEventSetting that the caller
 * passes, read anew at each call, so an upgrade takes effect at once. Bundles are kept as ids and
 * looked up in the configuration when they are needed.
 */
#include "meta/microevents/MicroEvent.h"

#include "base/Contains.h"
#include "base/Types.h"
#include "core/Assert.h"
#include "framework/config/GameConfiguration.h"
#include "meta/microevents/MicroEventSetting.h"
#include "player/Lookups.h"

namespace Quorvel {

ENUM(MicroEventKinds::Goal, WinLevels, WinLevelsWithoutLosing, WinHardLevels, WinHardLevelsWithoutLosing,
     MakeClubDonations, OpenPiggyBank, MakePurchases, PayDollar, EarnGold, PlayWildcards, DrawCards,
     EarnStars, Earn3Stars, Earn4Stars, Earn5Stars, CompleteCombos, GetNewStickers, GetStickers, FinishSets,
     ClaimStarChest, HarvestGarden, CompleteWorlds, FinishMissions)
ENUM(MicroEventKinds::Effect, ShopSale, ShopSaleLimited, DiscountEntryFee, DiscountWildCard, DiscountDrawCard,
     DiscountUndo, BonusDrawCard, BonusLevelWinGold, BonusLevelWinBundle, BonusWinGoldStarsPlus3,
     BonusWinGoldStarsPlus4, BonusWinGoldStarsPlus5, PiggySwapBundle, StickerSetRewardSwap)
ENUM(MicroEventKinds::LevelFilter, None, Any, Even, Odd, _5th, _10th, _25th, _50th, _100th, Hard)
RECORD(GoalConfig, goal, chestType, target, targetParameter, rewardBundleId, upgradedRewardBundleId,
       repeatCount)
RECORD(EffectConfig, levelFilter, effect, effectValue, upgradeEffectValue, bonusBundles, upgradedBonusBundles)
RECORD_OF(MicroEvent, TriggerConfigurable, microEventGroups, effects, goal, skin, upgradeSkin, showPopup,
          showIcon, hideBundlePreview, hideProgressBar, popupLink, isChained, chainedME, questRunsCount,
          announcerNumericId, minTier, textTopTag, textBottomTag, rewardTag)

namespace {

// Writes to `fault` only when the bundle is missing, so a successful check leaves an earlier text
// alone.
bool IsBundle(const std::string& id, std::string& fault) {
  if (Lookups::Configuration()->GetBundleById(id, true)) return true;
  fault = fmt::format(": there is no bundle \"{}\"", id);
  return false;
}

// An empty reward id is allowed and means no reward. The upgraded id matters only for a quest that
// can be upgraded.
bool IsValidGoal(const GoalConfig& goal, bool isUpgradable, std::string& fault) {
  if (!goal.goal) fault = ": its goal is unknown";
  return goal.goal && (goal.rewardBundleId.empty() || IsBundle(goal.rewardBundleId, fault)) &&
         (!isUpgradable || goal.upgradedRewardBundleId.empty() ||
          IsBundle(goal.upgradedRewardBundleId, fault));
}

bool IsValidEffect(const EffectConfig& effect, std::string& fault) {
  if (!effect.effect || !effect.levelFilter) {
    fault = ": one of its effects, or on which levels it holds, is unknown";
    return false;
  }
  // The pairs are read in two directions. For BonusLevelWinBundle the first name is the bundle;
  // for the others it is the second, as in "set4" and the bundle that this page pays.
  const bool namesBundleFirst = effect.effect == MicroEvent::Effect::BonusLevelWinBundle;
  return !effect.bonusBundles || std::ranges::all_of(*effect.bonusBundles, [&](const auto& entry) {
    return IsBundle(namesBundleFirst ? entry.first : entry.second, fault);
  });
}

}  // namespace

// An upgraded value of 0 is taken as 0 and doesn't fall back to the normal one, unlike the reward
// in GoalRewardBundleId.
float EffectConfig::GetEffectValue(const MicroEventSetting& setting) const {
  return setting.IsUpgraded.Value() ? upgradeEffectValue : effectValue;
}

bool MicroEvent::IsValid() const {
  const bool isUpgradable = minTier >= 1;
  std::string fault;
  // The checks stop at the first that fails, so `fault` tells of that one. Pictures are needed
  // only if a popup or an icon shows; when they are missing, the report names just the quest, as
  // `fault` stays empty.
  const bool isValid =
      (!goal || IsValidGoal(*goal, isUpgradable, fault)) &&
      ((!showPopup && !showIcon) || (!skin.empty() && (!isUpgradable || !upgradeSkin.empty()))) &&
      std::ranges::all_of(effects, [&](const auto& effect) { return IsValidEffect(effect, fault); });
  // For an invalid quest the exchange gives false the first time, which reports it, and true from
  // then on, which keeps it silent. The result is still false at each call.
  Assert::IsTrue(isValid || std::exchange(isFaultReported_, true),
                 [&] { return fmt::format("MicroEvent {} is not valid{}", id, fault); });
  return isValid;
}

const std::string& MicroEvent::Skin(const MicroEventSetting& setting) const {
  return setting.IsUpgraded.Value() ? upgradeSkin : skin;
}
const std::string& MicroEvent::GoalRewardBundleId(const MicroEventSetting& setting) const {
  // An upgraded quest without an upgraded reward keeps paying the normal one.
  const bool hasBetter = setting.IsUpgraded.Value() && !goal->upgradedRewardBundleId.empty();
  return hasBetter ? goal->upgradedRewardBundleId : goal->rewardBundleId;
}

// Null without a goal or without a reward id, so callers have to check the result.
std::shared_ptr<Bundle> MicroEvent::GoalReward(const MicroEventSetting& setting) const {
  const std::string id = goal ? GoalRewardBundleId(setting) : std::string();
  return id.empty() ? nullptr : Lookups::Configuration()->GetBundleById(id);
}

// One common kind of effect is enough, whatever its value or its levels: two sales in the shop
// share one even if the first takes other products. A quest without effects shares none.
bool MicroEvent::SharesEffectWith(const MicroEvent& other) const {
  return std::ranges::any_of(effects, [&](const EffectConfig& effect) {
    return Contains(other.effects, effect.effect, &EffectConfig::effect);
  });
}

}  // namespace Quorvel
