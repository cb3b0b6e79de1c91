#pragma once

#include "framework/config/GameConfigData.h"
#include "presentation/popups/PopupBase.h"

namespace Quorvel {

class UserSettings;

struct PolicyData : PopupBaseData {
  PolicyConfig policy;
};

// Asks the player to take note of new versions of the terms of service and the privacy policy. Every way out
// of it does.
class PopupPolicy : public PopupBase {
  COMPONENT_BODY(PopupPolicy)
 public:
  // At each start: asks, and waits for the player, when there is a version that he hasn't seen.
  static Routine ShowIfNew();
  static bool IsNeeded(const PolicyConfig& policy, const UserSettings& settings);

  void OnAccept();
  void OnCloseButtonClicked() override { OnAccept(); }
  void OnToS();
  void OnPrivacy();
};

}  // namespace Quorvel
