#pragma once

#include "framework/MainThreadDispatcher.h"
#include "meta/microevents/MicroEventsManager.h"
#include "meta/triggers/TriggerManager.h"
#include "player/UserConsumables.h"
#include "player/UserDataBehaviour.h"
#include "player/UserSettings.h"
#include "presentation/popups/PopupManager.h"
#include "tests/meta/events/EventDays.h"

namespace Quorvel {

// The game's services with a clock of their own and quests that the test writes. A player who comes to the
// map gets them, and closes every popup at once.
struct QuestDays : EventDays {
  using Goal = MicroEvent::Goal;

  QuestDays() {
    Lookups::Configuration()->offers = {};  // they have popups, too
    Lookups::Configuration()->PrepareData();
  }

  void OfferQuests(const char* quests) {
    Lookups::Configuration()->microEvents = *Json::Parse(quests);
    Lookups::Configuration()->PrepareData();
  }
  MicroEventsManager& Quests() { return MicroEventsManager::Instance(); }
  TriggerManager& Triggers() { return DataFramework::Instance()->TriggerManager(); }
  SegmentationSetting& Segmentation() { return Lookups::Settings().Segmentation; }
  MicroEventSetting& Of(int numericId, int variantId = 0) {
    return Lookups::Settings().MicroEvents->GetBy(numericId, variantId);
  }
  int Gold() { return Lookups::Wallet().CountOf(GoodTypes::Gold); }

  // So many popups were shown until nothing was left to do.
  int Play(CommandDelegate flow) {
    bool isDone = false;
    TriggerManager::Execute(Commands::Sequence(std::move(flow), Commands::Do([&] { isDone = true; })));
    int popups = 0;
    for (int frame = 0; frame < 3000 && !(isDone && !PopupManager::Instance().GetCurrentPopup()); ++frame) {
      PopupBase* popup = PopupManager::Instance().GetCurrentPopup();
      const std::pair show(popup, popup ? popup->ShowNumber() : 0);
      if (std::exchange(last_, show) != show && popup) ++popups;
      if (popup) popup->OnCloseButtonClicked();
      Game.Step(1);
    }
    EXPECT_TRUE(isDone) << "something hangs";
    return popups;
  }
  int ComeToMap() { return Play(Triggers().QueueForegroundTrigger(false)); }
  int Collect() { return Play(Quests().ShowPossibleCompleteGoals()); }
  std::vector<std::string> Running() {
    std::vector<std::string> ids;
    for (const auto& [me, setting] : Quests().GetActive()) ids.push_back(me->id);
    return ids;
  }

 private:
  std::pair<PopupBase*, int> last_;
};

}  // namespace Quorvel
