#pragma once

#include "debug/DebugMenuTab.h"
#include "engine/text/Label.h"

namespace Quorvel {

// The player's club, its chest, and when he may ask it for free plays again.
class DebugClubTab : public DebugMenuTab {
  COMPONENT_BODY(DebugClubTab)
 public:
  static constexpr const char* DummyClubId = "XXXXXXXX-XXXX-XXXX-XXXX-XXXXXXXXXXXX";

  void Refresh() override;
  void CopyClubId();
  void ChangeFreePlayRequestCooldown(std::int64_t msToAdd);
  void OnFreePlay2hClicked() { ChangeFreePlayRequestCooldown(7'200'000); }
  void OnFreePlay30mClicked() { ChangeFreePlayRequestCooldown(1'800'000); }
  void ShowJoinClubPU();
  void ShowClubChestAuto();
  void ResetCurrentChestSettings();

 private:
  static std::string GetClubChestInfo();

  Handle<Label> clubId_, currentChestInfo_;
  Handle<UiButton> copyClubIdButton_;
};

}  // namespace Quorvel
