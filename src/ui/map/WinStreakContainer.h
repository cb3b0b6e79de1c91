#pragma once

#include "engine/ui/UiImage.h"
#include "presentation/goods/GoodAssetProvider.h"
#include "ui/map/FreezableContainer.h"
#include "ui/map/MapRecords.h"
#include "ui/widgets/Countdown.h"

namespace Quorvel {

// The running win streak: the boosters that it brings already, those still to win in a darker light, and its
// time.
class WinStreakContainer : public FeatureContainer<WinStreakOnMap> {
  COMPONENT_BODY(WinStreakContainer)
 public:
  bool ShouldRunWhileDisabled() const override { return true; }

 protected:
  void OnWake() override;
  void Fill(const WinStreakOnMap& streak) override;

 private:
  Handle<UiButton> winStreakButton_;
  Handle<Countdown> timeLeftText_;
  std::vector<Handle<UiImage>> orbLockOverlays_, cards_;
  Color lockColor_;
  Handle<SceneObject> jugglingObject_, flyHighObject_;
  std::shared_ptr<const GoodAssetProvider> goodAssetProvider_;
};

}  // namespace Quorvel
