#pragma once

#include "ui/map/AmountMeter.h"
#include "ui/map/BaseImpactContainer.h"
#include "ui/map/MapRecords.h"
#include "ui/widgets/Countdown.h"

namespace Quorvel {

class Indicator;

// The points of the pass, as the end of a level shows them.
class BattlePassVisualProgress : public MeterVisualProgress {
  COMPONENT_BODY(BattlePassVisualProgress)
 protected:
  Amount Now() const override;
  int ShownBefore(const Amount& now, int amount) const override;
};

// The battle pass: how far the player is on his level, how many levels he hasn't seen yet, and, when he has
// seen all of them, the pass's time.
class BattlePassContainer : public FeatureContainer<BattlePassOnMap, BaseImpactContainer>,
                            public IVisualProgressContainer {
  COMPONENT_BODY(BattlePassContainer)
 public:
  BaseVisualProgress* VisualProgress() const override { return visualProgress_.Get(); }
  Routine ShowPassPagePopup();  // until it has closed

 protected:
  void OnWake() override { ListenTo(*battlePassButton_); }
  void Fill(const BattlePassOnMap& pass) override;

 private:
  Handle<UiButton> battlePassButton_;
  Handle<AmountMeter> meter_;
  Handle<SceneObject> timeUntilAvailableGO_;
  Handle<Countdown> timeLeftText_;
  Handle<UiImage> eventIcon_;
  Handle<Indicator> indicator_;
  Handle<BattlePassVisualProgress> visualProgress_;
};

}  // namespace Quorvel
