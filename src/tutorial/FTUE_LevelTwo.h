#pragma once

#include "tutorial/GuidingFTUE.h"
#include "ui/widgets/Button.h"

namespace Quorvel {

// The second level explains the lanterns of a combo. Their reward waits until that has been said.
class FTUE_LevelTwo : public GuidingFTUE {
  COMPONENT_BODY(FTUE_LevelTwo)
 public:
  std::optional<int> RunOnLevelNumber() const override { return 2; }
  GameConstraints Constraints() const override;
  Routine Run() override;

  // Of the popup at the level's end, which hands it over with what there is to collect.
  void SetCollectButton(UiButton& button, std::vector<Handle<SceneObject>> rewards) {
    collectButton_ = button;
    rewards_ = std::move(rewards);
  }

 private:
  Routine ShowComboMessage(Tutorial::PopupData data, double delay = 0);
  Busy HoldComboRewards() const;

  Handle<UiButton> collectButton_;
  std::vector<Handle<SceneObject>> rewards_;
  Tutorial::PopupData start_, complete_, break_, collect_;
};

}  // namespace Quorvel
