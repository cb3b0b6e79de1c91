#include "ui/map/MissionsContainer.h"

#include "core/extension/DateTimeExtension.h"
#include "framework/DataFramework.h"
#include "meta/daily/DailyLoginSetting.h"
#include "meta/inbox/InboxHelper.h"
#include "meta/missions/MissionRules.h"
#include "player/configuration/GameConfigBehaviour.h"
#include "player/Lookups.h"
#include "player/UserProgress.h"

namespace Quorvel {

COMPONENT(MissionsContainer, FreezableContainer,
          FIELDS(missionsButton_, fillBar_, rewardImage_, timeUntilAvailable_, timeText_, goodAssetProvider_))

int MissionsContainer::UnlocksAtLevelIndex() const { return Lookups::Config().MissionsStartLevelIndex(); }
bool MissionsContainer::ShouldRunWhileDisabled() const { return MissionRules::CanShowMissions(); }

Routine MissionsContainer::Run(std::shared_ptr<const LevelEndgame>, TapGate&) { co_yield MakeVisible(); }

// The first tap of a day may lead to its reward, and the missions follow that.
void MissionsContainer::OnClick(std::function<void()> afterAction) {
  if (DataFramework::Instance()->InboxHelper().CallDaily()) {
    if (afterAction) afterAction();
    return;
  }
  OpenAndShowNews(IOnMap<MissionsOnMap>::AskPopup(), std::move(afterAction));
}

void MissionsContainer::Fill(const MissionsOnMap& missions) {
  if (missions.Rewards.empty()) return;
  const int target = missions.Target != 0 ? missions.Target : missions.Rewards.front().first;
  const auto reward =
      std::ranges::find(missions.Rewards, target, [](const auto& step) { return step.first; });
  const bool isOpen = !missions.AreAllFinished && reward != missions.Rewards.end();
  fillBar_->Object().SetActive(isOpen);
  timeUntilAvailable_->SetActive(!isOpen);
  shownMinutes_ = -1;
  if (isOpen) {
    ShowReward(missions, static_cast<std::size_t>(reward - missions.Rewards.begin()));
  } else {
    UpdateTimeLeft();
  }
}

// Counted from the reward before it.
void MissionsContainer::ShowReward(const MissionsOnMap& missions, std::size_t reward) {
  int start = 0;
  for (const auto& [count, pack] : missions.Rewards) {
    if (count <= missions.Completed) start = count;
  }
  const auto& [target, pack] = missions.Rewards[reward];
  fillBar_->Show(static_cast<float>(missions.Completed - start), target - start);
  rewardImage_->SetSprite(goodAssetProvider_->GetPackSprite(pack));
}

void MissionsContainer::OnFrame() {
  FeatureContainer::OnFrame();
  if (timeUntilAvailable_->ActiveSelf()) UpdateTimeLeft();
}

void MissionsContainer::UpdateTimeLeft() {
  const TimeSpan left = Lookups::Progress().DailyLogin->TimeUntilReset();
  const std::int64_t minutes = std::chrono::duration_cast<std::chrono::minutes>(left).count();
  if (std::exchange(shownMinutes_, minutes) != minutes) {
    timeText_->SetText(Extension::AsRemainingTimeString(left));
  }
}

}  // namespace Quorvel
