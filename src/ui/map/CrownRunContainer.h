#pragma once

#include "engine/text/Label.h"
#include "ui/map/BaseImpactContainer.h"
#include "ui/map/MapRecords.h"
#include "ui/map/VisualProgress.h"

namespace Quorvel {

class RankFace;

// The crowns of the run, as the end of a level shows them.
class CrownRunVisualProgress : public BaseVisualProgress {
  COMPONENT_BODY(CrownRunVisualProgress)
 public:
  void Refresh(int amount) override;
  void UpdateWith(int amount) override;

 private:
  Handle<Label> scoreText_;
};

// The crown run behind the last released level: the player's place and its time, also in the pause after it.
class CrownRunContainer : public FeatureContainer<CrownRunOnMap, BaseImpactContainer>,
                          public IVisualProgressContainer {
  COMPONENT_BODY(CrownRunContainer)
 public:
  RunnableOrderId OrderId() const override { return RunnableOrderId::CrownRunContainer; }
  int UnlocksAtLevelIndex() const override { return ShouldBeActive() ? 0 : NeverUnlocks; }
  bool ShouldRunWhileDisabled() const override { return ShouldBeActive(); }
  BaseVisualProgress* VisualProgress() const override { return visualProgress_.Get(); }
  void TriggerImpact(int /*starIndex*/) override { ImpactShake(); }

 protected:
  void OnWake() override { ListenTo(*crownRunButton_); }
  void Fill(const CrownRunOnMap& run) override;

 private:
  Handle<UiButton> crownRunButton_;
  Handle<RankFace> rank_;
  Handle<CrownRunVisualProgress> visualProgress_;
};

}  // namespace Quorvel
