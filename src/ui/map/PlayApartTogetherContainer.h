#pragma once

#include "engine/ui/UiImage.h"
#include "ui/map/FreezableContainer.h"
#include "ui/map/MapRecords.h"
#include "ui/widgets/Countdown.h"

namespace Quorvel {

// The lantern that fills until it gives the next free play.
class PlayApartTogetherContainer : public FeatureContainer<PlayApartOnMap> {
  COMPONENT_BODY(PlayApartTogetherContainer)
 public:
  static constexpr const char* MaxLocTag = "playApartTogether_max";

 protected:
  void OnWake() override { ListenTo(*containerButton_); }
  void Fill(const PlayApartOnMap& plays) override;

 private:
  Handle<UiButton> containerButton_;
  Handle<Countdown> timeLeftText_;
  Handle<UiImage> freeplayImage_;
};

}  // namespace Quorvel
