#pragma once

#include "meta/clubs/page/Tab.h"
#include "ui/widgets/Button.h"

namespace Quorvel {

// All that players do in clubs, on tabs: who is in none finds or founds one, members talk and help.
class ClubPage : public Component {
  COMPONENT_BODY(ClubPage)
 public:
  void Open();
  void Close();
  void SwitchTab(TabType tabType);
  void RebuildView();  // what is seen
  TabType CurrentTabType() const { return currentTabType_; }

 protected:
  void OnWake() override;

 private:
  bool CanUseClubs() const;
  void FetchUpdatedData();
  void UnlockClubs(bool shouldShowFirstPage);
  void OnConfiguration();
  void OnClubInfoUpdated();
  void ExplainProfile();
  Tab* CurrentTab() const { return tabs_.at(static_cast<std::size_t>(currentTabType_)).Get(); }

  // Both in the order of TabType.
  std::vector<Handle<UiButton>> tabButtons_;
  std::vector<Handle<Tab>> tabs_;
  Handle<UiImage> clubEmblemOnTabImage_;  // the player's own badge stands for his club

  TabType currentTabType_ = TabType::Friends;
  bool isOpen_ = false;
  std::vector<Subscription> subscriptions_;
};

}  // namespace Quorvel
