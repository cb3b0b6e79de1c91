#pragma once

#include <span>

#include "base/Event.h"
#include "meta/microevents/ActiveMicroEventData.h"
#include "meta/microevents/MicroEventSetting.h"
#include "meta/triggers/BaseEventsManager.h"
#include "presentation/flow/Busy.h"

namespace Quorvel {

struct AnalyticsItemReceivedData;
struct Bundle;

struct MicroEventsCache : AddressableCache<MicroEvent> {
  using AddressableCache::AddressableCache;
  AddressableRef GetAddressable(const MicroEvent& me) const override;
  AddressableRefs GetAllAddressable(const MicroEvent& me) const override;
};

// The quests: which may begin, how they start, and what their effects change for everybody else. What a
// reached goal pays stands in MicroEventGoals.cpp.
class MicroEventsManager : public BaseEventsManager<MicroEvent, MicroEventSetting, MicroEventsCache> {
 public:
  static constexpr const char* GoalReachedLocTag = "goal_complete";

  MicroEventsManager(int maxItems, TriggerManager& triggersManager, AddressableManager& assets)
      : BaseEventsManager(maxItems, triggersManager, assets) {}
  static MicroEventsManager& Instance();

  // One has started, ended or was upgraded, or there is a new configuration or another device's game: prices
  // and rewards may be others now. Whoever shows some reads them again.
  Event<> MicroEventUpdated;
  void MicroEventUpdatedSignal() { MicroEventUpdated.Raise(); }

  const std::vector<Config>& ItemsSource() const override;

  // Whether there is something to show of it. New pictures and words may come later than the quest, or be
  // gone for a while: a running one goes on counting, and pays.
  bool CanBeSeen(const MicroEvent& me) const;

  // Its popup, because the player asked for it. The action follows when that has ended, in whichever way.
  void ShowMicroEvent(const Item& item, Placements placement, std::function<void()> afterAction = {});

  // The first quest that has the effect counts.
  ActiveMicroEvents GetActiveMicroEvents(std::span<const MicroEvent::Effect> effects) const;
  // What is left of a price, as a share: 1 without a discount for the player's level.
  static float GetDiscount(const ActiveMicroEvents& events, MicroEvent::Effect effect);
  // The number by which level filters count: behind the last world only that of the crown run moves on.
  static int CurrentLevel();
  // Whether an effect holds on a level; without a number on the player's current one.
  static bool GetLevelFilter(const ActiveMicroEventData& event, std::optional<int> levelNumber = {});

  // The quests that ask for an opened piggy bank, or sell a better one.
  Items GetActiveOpenPiggyEvents() const;

  // Pay and show, one after another, what the player has reached.
  CommandDelegate ShowPossibleCompleteGoals(std::vector<MicroEvent::Goal> goals = {});
  CommandDelegate ShowPossibleCompleteGoalsExcept(std::vector<MicroEvent::Goal> skipGoals);
  // Nothing when there is nothing to pay. The action comes once the reward was shown, before the next quest
  // of a chain is offered.
  Routine ShowCompleteGoal(Item me, std::function<void()> afterReward = {});

 protected:
  MicroEventSetting& GetSettingInternal(const MicroEvent& me) const override;
  bool HasSetting(const MicroEvent& me) const override;
  bool ShouldCountForActive(const MicroEvent& me) const override;
  AddressableRef GetAddressable(const MicroEvent& me) const override { return cache_.GetAddressable(me); }
  void ReleaseUnusedItemsAssets() override;
  Items MakeItemsAvailable(const TriggerTest& predicate, const Items& mustBeAlreadyActivated) override;
  bool CanMakeAvailable(const MicroEvent& me, const MicroEventSetting& setting, int itemsActivated,
                        int limit) override;
  bool CanShowItemAdditionalCheck(const MicroEvent& me) override { return IsSilent(me) || CanBeSeen(me); }
  bool ProcessActivation(const Item& item, ShowPass& pass) override;
  CommandDelegate ShowItemPopup(const Item& item, const PopupData& data, bool forceShow) override;

 private:
  using Goals = std::vector<MicroEvent::Goal>;
  static bool IsSilent(const MicroEvent& me) { return !me.showIcon && !me.showPopup; }
  bool IsCached(const std::string& skin);
  bool IsSaved(const Item& item) const;  // not after another save was loaded
  Busy KeepPictures(const Item& item);   // also when the quest ends meanwhile
  Routine ShowWhenDue(Item item, PopupData data);
  Routine CheckCompletedGoals(Goals goals, Goals skipGoals);
  std::optional<Bundle> ClaimGoal(const Item& me, bool& restartsChain);
  CommandDelegate ShowReward(const Config& me, const Bundle& reward, const SpriteRef& picture);
  std::shared_ptr<AnalyticsItemReceivedData> RewardRecord(const Item& me, std::optional<int> questRun) const;
  std::optional<int> CountQuestRun(const MicroEvent& me) const;
  bool EndChain(const MicroEvent& last);
  Routine OfferNext(Config me, bool restartsChain);

  std::multiset<std::string> shownSkins_;
};

}  // namespace Quorvel
