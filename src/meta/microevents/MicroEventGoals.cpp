// What a reached goal brings: its reward, and the next quest of a chain.
#include "analytics/records/GameRecords.h"
#include "base/Contains.h"
#include "core/services/Localization.h"
#include "framework/DataFramework.h"
#include "framework/MainThreadDispatcher.h"
#include "meta/microevents/MicroEventAddressable.h"
#include "meta/microevents/MicroEventsManager.h"
#include "meta/rewards/PopupBundle.h"
#include "meta/triggers/TriggerManager.h"
#include "player/Bundles.h"
#include "player/device/ScreenObserver.h"
#include "player/Grant.h"
#include "player/Lookups.h"
#include "player/UserConsumables.h"
#include "player/UserProgress.h"
#include "player/UserSettings.h"
#include "presentation/flow/PayOnce.h"
#include "presentation/flow/ShowAndWait.h"
#include "presentation/flow/WaitFor.h"
#include "ui/map/MicroEventContainer.h"

namespace Quorvel {
namespace {

constexpr double pictureLimit = 5;  // seconds

SegmentationSetting& Segmentation() { return Lookups::Settings().Segmentation; }

bool CanRepeatGoal(const MicroEventSetting& setting) { return setting.RepeatCount.Value() != 0; }

bool IsDue(const MicroEventsManager::Item& item) { return item.second->OwesReward(*item.first); }

// None when nobody knows the picture or its words, or it doesn't come.
Answer<SpriteRef> LoadPicture(AddressableManager& assets, const MicroEvent& me) {
  const Answer<SpriteRef> picture;
  const auto skin = MicroEventAddressable::Get(me);
  if (!MicroEventsManager::Instance().CanBeSeen(me) ||
      !assets.HasKey(skin->EventGoalCompleteSpriteAddress())) {
    picture.Give(nullptr);
  } else {
    assets.LoadAddressableAsset<SpriteRef>(
        skin->EventGoalCompleteSpriteAddress(), [picture](SpriteRef sprite) { picture.Give(sprite); },
        [picture] { picture.Give(nullptr); });
  }
  return picture;
}

}  // namespace

CommandDelegate MicroEventsManager::ShowPossibleCompleteGoals(Goals goals) {
  return CheckCompletedGoals(std::move(goals), {});
}
CommandDelegate MicroEventsManager::ShowPossibleCompleteGoalsExcept(Goals skipGoals) {
  return CheckCompletedGoals({}, std::move(skipGoals));
}

Routine MicroEventsManager::CheckCompletedGoals(Goals goals, Goals skipGoals) {
  for (const Item& item : GetActive()) {
    if (!item.first->goal || !item.first->goal->goal) continue;
    const MicroEvent::Goal goal = *item.first->goal->goal;
    const bool isWanted = goals.empty() || Contains(goals, goal);
    if (isWanted && !Contains(skipGoals, goal)) co_yield ShowCompleteGoal(item);
  }
}

Routine MicroEventsManager::ShowCompleteGoal(Item me, std::function<void()> afterReward) {
  if (!IsSaved(me) || !IsDue(me)) co_return;
  const Busy pictures = KeepPictures(me);
  const Answer<SpriteRef> picture = LoadPicture(Assets(), *me.first);
  bool restartsChain = false;
  const std::optional<Bundle> reward = ClaimGoal(me, restartsChain);
  if (reward) {
    Busy held([goods = reward->goods] {
      if (DataFramework::IsNotNull()) Lookups::Wallet().ReleaseRewardGoods(goods);
    });
    co_yield WaitFor(picture, pictureLimit);
    held.End();
    co_yield ShowReward(me.first, *reward, picture.Get() ? *picture.Get() : nullptr);
  }
  MicroEventContainer::RefreshAll();
  if (afterReward) afterReward();
  if (me.first->chainedME.empty() && !restartsChain) co_return;
  // Whoever shows a quest or an offer right now may be waiting for this reward.
  if (Triggers().IsShowingPopups()) {
    RunBeyondScreen(OfferNext(me.first, restartsChain));
  } else {
    co_yield OfferNext(me.first, restartsChain);
  }
}

// Everything that the goal changes, in one frame: whenever the program ends, a save holds all or nothing.
std::optional<Bundle> MicroEventsManager::ClaimGoal(const Item& item, bool& restartsChain) {
  const auto& [me, setting] = item;
  std::optional<Bundle> reward;
  std::optional<int> questRun;
  const auto mark = [&] {
    setting->SendCompletionIfFinished(*me);  // one that was reached from the start
    setting->ClaimReward();
    // Now its own end counts again. Paid after that, it would let the next run of the chain begin in the
    // middle, as would a next one that runs already and could begin again.
    const auto isNext = [&](const Item& other) { return other.first->id == me->chainedME; };
    if (!me->chainedME.empty() && setting->IsActive(*me) && std::ranges::none_of(GetActive(), isNext))
      Segmentation().UpdateChainedME(me->chainedME);
    if (CanRepeatGoal(*setting)) setting->Repeat();
    Segmentation().UpdateFinishedME(me->id);
    Segmentation().UpdateFinishedME(me->numericId);
    questRun = CountQuestRun(*me);
  };
  const auto credit = [&] {
    const auto bundle = me->GoalReward(*setting);
    if (!bundle) return;
    reward = UpdatedGoldCopy(*bundle, 0);
    Lookups::Wallet().HoldRewardGoods(reward->goods);
    Lookups::Wallet().UpdateVirtualGoods(RewardRecord(item, questRun), *reward);
  };
  if (!PayOnce([&] { return IsDue(item); }, mark, credit)) return {};
  if (!CanRepeatGoal(*setting))
    setting->DeactivateIfPossible(*me, false, Placements::None, ItemEndReason::Claimed);
  restartsChain = me->isChained && me->chainedME.empty() && EndChain(*me);
  return reward;
}

std::shared_ptr<AnalyticsItemReceivedData> MicroEventsManager::RewardRecord(
    const Item& item, std::optional<int> questRun) const {
  const auto& [me, setting] = item;
  const int repeats = me->goal->repeatCount;
  auto record = GrantRecord("EventGoalComplete", "EventComplete", GrantAction::Bonus);
  record->SetMEId(me->numericId);
  record->SetMEVariantId(me->variantId);
  record->SetMEImpressionId(setting->ImpressionId.Value());
  record->SetMEGoalTarget(setting->Target.Value());
  record->SetMEGoalCurrent(setting->ProgressToTarget.Value());
  record->SetMEGoalRepeat(repeats < 1 ? -1 : repeats - setting->RepeatCount.Value());
  if (questRun) record->SetMEQuestRun(questRun);
  record->SetMEGoalType(std::string(NameOf(*me->goal->goal)));
  record->SetMEGoalRepeatTarget(static_cast<int>(me->goal->target));
  return record;
}

CommandDelegate MicroEventsManager::ShowReward(const Config& me, const Bundle& reward,
                                               const SpriteRef& picture) {
  if (!picture)
    return PopupManager::Instance().ShowBundlePopupsAndWaitForClose(
        reward, {.headerText = Translate(GoalReachedLocTag)});
  const auto data = std::make_shared<PopupBundleData>();
  data->bundle = reward;
  data->backgroundReward = picture;
  data->rewardText = me->rewardTag.empty() ? std::string() : Translate(me->rewardTag);
  data->chestType = me->goal->chestType;
  return ShowAndWait<PopupBundle>(data);
}

// --- chains

// The run of the chain that the quest belongs to, which begins with its first reward. It is counted under the
// number of the last quest.
std::optional<int> MicroEventsManager::CountQuestRun(const MicroEvent& me) const {
  if (me.chainedME.empty() && !me.isChained) return {};
  const MicroEvent* last = &me;
  for (std::size_t steps = 0; steps < ItemsSource().size(); ++steps) {  // it may be linked in a circle
    const auto next = std::ranges::find(ItemsSource(), last->chainedME, &MicroEvent::id);
    if (last->chainedME.empty() || next == ItemsSource().end()) break;
    last = next->get();
  }
  if (last->numericId == -1) return {};
  auto& runs = Lookups::Progress().MEQuestRepeatCount;
  const bool isNew = !runs.Has(last->numericId);
  Setting<int>& run = runs[last->numericId];
  if (isNew) run.Add(1);
  return run.Value();
}

// Whether the chain begins anew.
bool MicroEventsManager::EndChain(const MicroEvent& last) {
  auto& runs = Lookups::Progress().MEQuestRepeatCount;
  const bool repeats = last.questRunsCount && (*last.questRunsCount == -1 || !runs.Has(last.numericId) ||
                                               runs[last.numericId].Value() < *last.questRunsCount);
  Setting<int>& run = runs[last.numericId];
  if (!repeats) {
    const Items active = GetActive();
    const auto announcer = std::ranges::find(active, last.announcerNumericId,
                                             [](const Item& item) { return item.first->numericId; });
    if (announcer != active.end())
      announcer->second->DeactivateIfPossible(*announcer->first, true, Placements::None,
                                              ItemEndReason::Claimed);
    run.Reset();
    return false;
  }
  run.Add(1);
  std::set<std::string> members{last.id};
  for (const MicroEvent* member = &last; member;) {
    Segmentation().RemoveChainedME(member->id);
    GetSetting(*member).Reset();
    const auto before = std::ranges::find(ItemsSource(), member->id, &MicroEvent::chainedME);
    const bool isKnown = before == ItemsSource().end() || !members.insert((*before)->id).second;
    member = isKnown ? nullptr : before->get();
  }
  return true;
}

Routine MicroEventsManager::OfferNext(Config me, bool restartsChain) {
  co_yield Commands::WaitWhile([this] { return Triggers().IsShowingPopups(); });
  if (DataFramework::Instance()->ScreenObserver().IsGameScreen()) co_return;  // the map has time
  if (restartsChain) {
    co_yield Triggers().QueueForegroundTrigger(false);
    co_return;
  }
  TriggerItems next = UpdateAvailableItems(
      [](const TriggerConditionData& triggers) { return triggers.onMenu.value_or(false); }, {});
  std::erase_if(next, [&](const TriggerItem& item) { return item.first->id != me->chainedME; });
  Triggers().TryShowItemPopup(next, {.Placement = Placements::None});
  co_yield Commands::WaitWhile([this] { return Triggers().IsShowingPopups(); });
}

}  // namespace Quorvel
