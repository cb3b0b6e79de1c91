#pragma once

#include "engine/ui/UiImage.h"
#include "ui/map/FreezableContainer.h"
#include "ui/map/MapRecords.h"
#include "ui/widgets/Countdown.h"

namespace Quorvel {

// A wheel that the player may still turn.
class LuckyWheelContainer : public FeatureContainer<LuckyWheelOnMap> {
  COMPONENT_BODY(LuckyWheelContainer)
 public:
  void OnClick(std::function<void()> afterAction) override;

 protected:
  void OnWake() override { ListenTo(*containerButton_); }
  void Fill(const LuckyWheelOnMap& wheel) override;

 private:
  Handle<UiButton> containerButton_;
  Handle<Countdown> timeLeftText_;
  Handle<UiImage> buttonImage_;
};

}  // namespace Quorvel
