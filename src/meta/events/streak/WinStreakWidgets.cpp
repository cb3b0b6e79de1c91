#include "meta/events/streak/WinStreakWidgets.h"

namespace Quorvel {

COMPONENT(WinStreakCards, Component, FIELDS(cards_, goodAssetProvider_))
COMPONENT(WinStreakCloud, Component, FIELDS(cloudAnimator_, cloud_, cards_, cloudTypes_))
COMPONENT(WinStreakProgressMarker, Component,
          FIELDS(knob_, active_, inactive_, (castle_, MayBeUnbound), (smallCloud_, MayBeUnbound),
                 (cards_, MayBeUnbound), inactiveColor_))

void WinStreakCards::Show(const std::vector<RankedReward>& rungs, std::size_t count, const Color& tint) {
  for (std::size_t i = 0; i < cards_.size(); ++i) {
    const bool isShown = i < std::min(count, rungs.size()) && rungs[i].booster;
    cards_[i]->Object().SetActive(isShown);
    if (!isShown) continue;
    cards_[i]->SetSprite(goodAssetProvider_->GetGoodSprite(*rungs[i].booster));
    cards_[i]->SetTint(tint);
  }
}

int WinStreakCloud::GetCardSetFromCloudNumber(int cloudNumber, const std::vector<RankedReward>& rungs) {
  const int last = static_cast<int>(rungs.size()) - 1;
  for (int rung = last; rung > 0; --rung) {
    if (cloudNumber + 1 >= rungs[static_cast<std::size_t>(rung)].winsCount) return rung;
  }
  return 0;
}

void WinStreakCloud::SetRewards(int cloudNumber, const std::vector<RankedReward>& rungs) {
  const int cards = GetCardSetFromCloudNumber(cloudNumber, rungs);
  const float share = std::clamp(static_cast<float>(cards) / static_cast<float>(rungs.size()), 0.0f, 1.0f);
  cloud_->Object().SetLocalScale(glm::vec3(0.7f + 0.5f * share));
  if (!cloudTypes_.empty())
    cloud_->SetSprite(cloudTypes_[static_cast<std::size_t>(cards) % cloudTypes_.size()]);
  cards_->Show(rungs, static_cast<std::size_t>(cards) + 1);
}

void WinStreakProgressMarker::SetProgressState(bool isActive) {
  knob_->SetSprite(isActive ? active_ : inactive_);
}

void WinStreakProgressMarker::SetProgressState(bool isActive, int rewardIndex,
                                               const std::vector<RankedReward>& rungs) {
  SetProgressState(isActive);
  const bool isTop = rewardIndex == rungs.back().winsCount;
  const Color tint = isActive ? Color{} : inactiveColor_;
  castle_->Object().SetActive(isTop);
  castle_->SetTint(tint);
  smallCloud_->Object().SetActive(!isTop);
  smallCloud_->SetTint(tint);
  const auto rung = std::ranges::find(rungs, rewardIndex, &RankedReward::winsCount);
  const auto count = static_cast<std::size_t>(std::distance(rungs.begin(), rung)) + 1;
  const float share = std::clamp(static_cast<float>(count) / static_cast<float>(rungs.size()), 0.0f, 1.0f);
  smallCloud_->Object().SetLocalScale(glm::vec3(0.5f + 0.5f * share));
  cards_->Show(rungs, count, tint);
}

}  // namespace Quorvel
