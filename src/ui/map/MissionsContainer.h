#pragma once

#include "presentation/goods/GoodAssetProvider.h"
#include "ui/map/AmountMeter.h"
#include "ui/map/FreezableContainer.h"
#include "ui/map/MapRecords.h"

namespace Quorvel {

// The missions of the day: how far the next pack of stickers is, or when new missions come.
class MissionsContainer : public FeatureContainer<MissionsOnMap> {
  COMPONENT_BODY(MissionsContainer)
 public:
  int UnlocksAtLevelIndex() const override;
  bool ShouldRunWhileDisabled() const override;
  Routine Run(std::shared_ptr<const LevelEndgame> result, TapGate& taps) override;
  void OnClick(std::function<void()> afterAction) override;

 protected:
  void OnWake() override { ListenTo(*missionsButton_); }
  void OnFrame() override;
  void Fill(const MissionsOnMap& missions) override;

 private:
  void ShowReward(const MissionsOnMap& missions, std::size_t reward);
  void UpdateTimeLeft();

  Handle<UiButton> missionsButton_;
  Handle<AmountMeter> fillBar_;
  Handle<UiImage> rewardImage_;
  Handle<SceneObject> timeUntilAvailable_;
  Handle<Label> timeText_;
  std::shared_ptr<const GoodAssetProvider> goodAssetProvider_;
  std::int64_t shownMinutes_ = -1;
};

}  // namespace Quorvel
