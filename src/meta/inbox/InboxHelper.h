#pragma once

#include "commands/CommandQueue.h"
#include "core/DateTime.h"
#include "core/types/PopupLink.h"
#include "engine/scene/Component.h"
#include "meta/inbox/Inbox.h"
#include "meta/inbox/PopupTable.h"
#include "presentation/flow/Busy.h"

namespace Quorvel {

// Decides when the map shows popups by itself: one after another, when the player arrives, comes back to the
// program or rests there. What shows stands in PopupTable.cpp. While the map shows what a level brought, all
// others wait.
class InboxHelper : public Component {
  COMPONENT_BODY(InboxHelper)
 public:
  static constexpr double SecondsUntilIdle = 15, SecondsOfArrival = 30;
  static constexpr std::chrono::minutes LongAbsence{5};  // whoever comes back then arrives anew

  // The map has shown everything that a level brought.
  void ReturnToMainMenuAfterGame() { canProcessFocusEvents_ = true; }
  // Whether nothing else happens on the map.
  bool CanShowPopups() const;
  // What a message wants to open. It waits until the map is free, and is dropped when that is open already.
  void SetLink(PopupLink link);

  // For the button of the missions: whether the reward of a new day shows instead, and then the missions.
  bool CallDaily();
  // The daily reward as a step of the map's popups. On a new day the server's clock decides.
  Routine ConfirmServerDaily();
  // Asks the server for gifts.
  void FetchInbox() { inbox_.Fetch(); }
  // Its prize is told before the next tournament is announced.
  bool HasTournamentEnd() const { return inbox_.HasTournamentEnd(); }
  // For half a minute: large popups are welcome.
  bool HasJustArrived() const;

  // Behind everything that waits already. One that fails costs only itself.
  void Enqueue(std::string_view place, CommandDelegate command);

 protected:
  void OnWake() override;
  void OnStart() override;
  void OnFrame() override;
  void OnFocus(bool hasFocus) override;

 private:
  void SceneChanged(const std::string& oldScene, const std::string& newScene);
  bool IsOnMap() const { return currentSceneName_ == "Menu"; }
  bool BeginPopups();  // false, and nothing is queued, while others still wait
  void EndPopups();
  void Enqueue(PopupGroup group);
  Routine FetchFirst();
  Routine ShowPossibleDailyLogin();
  void ShowPopupsOnIdle();
  void ProcessDeepLink();
  void ProcessLocalNotificationRewards();
  void PayNotificationRewards();

  CommandQueue queue_;
  std::string currentSceneName_;
  bool canProcessFocusEvents_ = false;
  bool enqueuedPopups_ = false, isShowingIdlePopups_ = false;
  BusyFlag dailyComeback_;  // while it shows
  double nextDailyQuestion_ = 0;
  // Of the engine: nobody sets that clock back.
  std::optional<double> nextIdleTime_;
  double arrivalEnd_ = 0;
  std::optional<DateTime> defocusTime_;
  Inbox inbox_{*this};
  PopupLink deepLink_ = PopupLink::None;
  OrderedMap<std::string, Bundle> unpaidRewards_;  // of messages, until it is clear which game he keeps
  Subscription sceneChanged_, otherGameCame_;
};

}  // namespace Quorvel
