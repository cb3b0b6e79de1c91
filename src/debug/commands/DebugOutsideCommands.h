#pragma once

#include "core/types/AdTypes.h"
#include "engine/text/Label.h"
#include "engine/ui/UiDropdown.h"
#include "meta/ads/IAdIntegration.h"

namespace Quorvel {

// What the device shows while the game is closed.
class DebugNotificationCommands : public Component {
  COMPONENT_BODY(DebugNotificationCommands)
 public:
  void ScheduleAllNotificationsIn3s(std::optional<bool> isOn);  // the other way round without a value
  void ScheduleGardenLocalNotification();

 protected:
  void OnEnabled() override;
  void OnDestroyed() override;

 private:
  Handle<UiToggle> allIn3sToggle_;
};

// Ads of one source only, with what their network says meanwhile.
class DebugAdCommands : public Component {
  COMPONENT_BODY(DebugAdCommands)
 public:
  // Which ads the game has after its next start: its own, those in which you choose what happens, or none.
  void OnAdsChosen(int option);
  static std::optional<AdNetworkType> ChosenAds();
  void ShowGoogleTestSuite();  // the network's own window; the log tells how that ended
  void OnAdTestGroupChanged(int index);
  void OnPlayCurrentTestAdGroup();
  void ClearLogs();

 protected:
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  void UpdateAdTestGroups();
  void ClearCurrentAdTestGroup();
  void LogListener(const std::string& message);
  template <class Result>
  void Play(IAdIntegration<Result>& ads, std::optional<Result> loadsNoOtherAfter);

  Handle<UiDropdown> adsDropdown_, adTestGroupsDropdown_;
  Handle<UiButton> adTestGroupPlayButton_;
  Handle<Label> adTestGroupMessageEventLogTextField_;
  Subscription listening_;
  bool isPlaying_ = false;  // the menu gives way to the ad, and keeps its choice
};

}  // namespace Quorvel
