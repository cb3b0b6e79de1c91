/*
 * Keeps the player's saved progress in the running pass: level, points, golden state and claims.
 * Activate wipes the values of the pass before and sets the start of the new one; after that,
 * points, the golden pass and claims change the values and report them with a common set of
 * analytics entries. When the pass ends, ShowEndPopupAndWaitForClose gathers the earned but
 * unclaimed rewards, grants them once and then shows them. The final rewards have flags of their
 * own, apart from the dictionaries that hold the other levels.
 */
#include "meta/battlepass/BattlePassSetting.h"

#include "core/Assert.h"
#include "core/services/Store.h"
#include "framework/settings/SettingPart.h"
#include "meta/battlepass/BattlePass.h"
#include "meta/battlepass/BattlePassPopups.h"
#include "meta/events/ParsedQuorvelEvents.h"
#include "meta/rewards/HeldGoods.h"
#include "player/Bundles.h"
#include "player/Grant.h"
#include "player/Lookups.h"
#include "presentation/popups/PopupManager.h"

namespace Quorvel {

SETTING_PART(BattlePassSetting)

std::shared_ptr<const BattlePass> BattlePassSetting::CurrentConfig() const {
  // Can be empty when no pass is active, so callers test it before use.
  return GetActiveEvent<BattlePass>(*this);
}

bool BattlePassSetting::CanShowConfigurable(const ConfigurableItem& event) {
  // The golden pass is for sale from the first day.
  return IStorePrices::AreReady() && EventSetting::CanShowConfigurable(event);
}

void BattlePassSetting::Activate(const ConfigurableItem& event, Placements placement,
                                 const std::string& reason) {
  // Comes before any new value is written, or it would wipe them too.
  ResetSettings();
  const auto* pass = dynamic_cast<const BattlePass*>(&event);
  Assert::IsNotNull(pass, "a battle pass");
  if (!pass) return;
  RunningBattlePassId.SetValue(pass->numericId);
  // Lifts the points from their reset value, -1 for two of them, to a real zero.
  for (Setting<int>* points : {&CollectedPoints, &LastSeenCollectedPoints, &UnSeenCollectdPoints})
    points->SetValue(0);
  IsFirstTime.SetValue(true);
  // Levels that cost nothing are reached at once.
  const auto first = std::ranges::find_if(pass->pointsRequired, [](int points) { return points > 0; });
  // Requirements of 0, 0, 50 have their first cost at index 2, so the player starts on level 3.
  // With 50 at the front it is level 1, and if no level costs anything it is 0.
  const int level =
      first == pass->pointsRequired.end() ? 0 : static_cast<int>(first - pass->pointsRequired.begin()) + 1;
  CurrentLevel.SetValue(level);
  // Seen and current level start equal, so the meter does not replay levels that were free.
  LastSeenLevel.SetValue(level);
  // Left until last, so that whatever it reads from here, such as the data for the start report,
  // belongs to the new pass.
  EventSetting::Activate(event, placement, reason);
}

// The list is kept by hand: a setting added to the class carries over into the next pass unless it
// is named here or written by Activate, as LastSeenLevel is.
void BattlePassSetting::ResetSettings() {
  for (Setting<>* setting : std::initializer_list<Setting<>*>{
           &UnlockedFinalLevel, &IsFirstTime, &CurrentLevel, &RunningBattlePassId, &CollectedPoints,
           &LastSeenCollectedPoints, &IsGolden, &PurchasedGoldenId, &ClaimedPaidRewards, &ClaimedFreeRewards,
           &Finished, &CollectedFinalReward, &CollectedFinalRewardFree, &UnSeenCollectdPoints,
           &HasPlayedPassActivateAnimation, &PlayedStageActivateAnimations}) {
    setting->Reset();
  }
}

// Raises the unseen points along with the collected ones; the meter sets the unseen ones back to
// zero once it has played. The report goes out after both, so its total includes the amount.
void BattlePassSetting::AddPoints(int amount) {
  CollectedPoints.Add(amount);
  UnSeenCollectdPoints.Add(amount);
  UpdateEventState({}, "AddedPoints",
                   GetUpdatedAnalyticsData({{"eventProgression.battlePass.collectedPoints", amount}}));
}

void BattlePassSetting::EnableGoldenPass() {
  // A repeated call changes nothing and sends no second report.
  if (IsGolden.Value()) return;
  IsGolden.SetValue(true);
  UpdateEventState({}, "GoldenTicketPurchased", GetUpdatedAnalyticsData());
}

// --- rewards

bool BattlePassSetting::IsFinal(int level) const {
  const auto pass = CurrentConfig();
  return pass && level == pass->MaxLevel();
}

bool BattlePassSetting::HasClaimed(int level, bool paid) const {
  if (IsFinal(level)) return (paid ? CollectedFinalReward : CollectedFinalRewardFree).Value();
  // A level without an entry was never claimed. Without a running pass no level counts as final,
  // so the answer comes from the dictionaries.
  const Setting<bool>* claimed = (paid ? ClaimedPaidRewards : ClaimedFreeRewards).Find(level);
  return claimed && claimed->Value();
}

void BattlePassSetting::MarkClaimed(int level, bool paid) {
  if (IsFinal(level)) return (paid ? CollectedFinalReward : CollectedFinalRewardFree).SetValue(true);
  (paid ? ClaimedPaidRewards : ClaimedFreeRewards)[level].SetValue(true);
}

void BattlePassSetting::ReportClaimed(int level, bool paid, const std::string& bundleId) {
  // Claiming a final reward, free or paid, reports the end of the event in place of a claimed
  // bundle.
  if (IsFinal(level)) return EndEventState({}, "EndedBattlePass", GetUpdatedAnalyticsData());
  UpdateEventState({}, paid ? "BattlePassPaidReward" : "BattlePassFreeReward",
                   GetUpdatedAnalyticsData({{"eventProgression.battlePass.claimedRewards", bundleId}}));
}

// With level 4 of 10 being filled, it adds up levels 1 to 3. At level 10 of 10 the last one counts
// too. A level of 0 or -1 yields an empty bundle.
Bundle BattlePassSetting::GetUncollectedRewards() const {
  Bundle total;
  const auto pass = CurrentConfig();
  if (!pass) return total;
  for (int level = 1; level <= std::min(CurrentLevel.Value(), pass->MaxLevel()); ++level) {
    if (level == CurrentLevel.Value() && level != pass->MaxLevel()) break;  // still being filled
    for (const bool paid : {false, true}) {
      // Paid rewards count only for owners of the golden pass.
      if (HasClaimed(level, paid) || (paid && !IsGolden.Value())) continue;
      if (const std::optional<Bundle> bundle = pass->GetBundleAtLevel(level, paid))
        ::Quorvel::Add(total, Bundle{.goods = bundle->goods, .cardPacks = bundle->cardPacks});
    }
  }
  return total;
}

// What was earned and left lying is in the wallet before anybody is told of it.
Routine BattlePassSetting::ShowEndPopupAndWaitForClose() {
  if (!CurrentConfig() || Finished.Value()) co_return;
  const Bundle left = GetUncollectedRewards();
  if (GetTotalGoods(left, 0) < 1) co_return;
  // Finished is both the condition and the mark of the grant, so the same leftovers are not paid
  // twice. Without a grant there is no popup.
  const auto paid = GrantOnce([this] { return !Finished.Value(); }, [this] { Finished.SetValue(true); }, left,
                              "BattlePassEnd", "BattlePass");
  if (!paid) co_return;
  auto data = std::make_shared<BattlePassEndData>();
  data->endReward = *paid;
  // Shared through the popup's data, so the goods stay held back for as long as something keeps
  // this pointer.
  data->held = std::make_shared<Busy>(HoldBack(paid->goods));
  data->addressable = BattlePassAddressable::Get(*CurrentConfig());
  co_yield PopupManager::Instance().ShowPopupAndWaitForClose<PopUpBattlePassEnd>(data);
}

// --- reports

BattlePassSetting::Entries BattlePassSetting::GetEventStartAdditionalData() const {
  return GetUpdatedAnalyticsData({{"eventProgression.battlePass.collectedPoints", CollectedPoints.Value()}});
}

// Takes the caller's entries by value and adds the common ones, which win if a key is the same. It
// reads the settings as they are now, so callers change them first.
BattlePassSetting::Entries BattlePassSetting::GetUpdatedAnalyticsData(Entries entries) const {
  entries["eventProgression.battlePass.eventId"] = RunningBattlePassId.Value();
  entries["eventProgression.battlePass.eventType"] = std::string(NameOf(EventType()));
  entries["eventProgression.battlePass.currentStep"] = CurrentLevel.Value();
  entries["eventProgression.battlePass.totalPoints"] = CollectedPoints.Value();
  entries["eventProgression.battlePass.isGolden"] = IsGolden.Value();
  return entries;
}

}  // namespace Quorvel
