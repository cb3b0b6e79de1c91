#pragma once

#include "engine/ui/UiImage.h"
#include "ui/map/BaseImpactContainer.h"
#include "ui/map/MapRecords.h"
#include "ui/map/VisualProgress.h"
#include "ui/widgets/Countdown.h"

namespace Quorvel {

class Indicator;

// The player's dice, as the end of a level shows them.
class BoardGameVisualProgress : public BaseVisualProgress {
  COMPONENT_BODY(BoardGameVisualProgress)
 public:
  void Refresh(int amount) override { Show(amount); }
  void UpdateWith(int /*amount*/) override { Show(0); }

 private:
  void Show(int missing);
  Handle<Indicator> scoreIndicator_;
};

// The dice board: its time, and the dice that wait to be thrown.
class BoardGameContainer : public FeatureContainer<BoardGameOnMap, BaseImpactContainer>,
                           public IVisualProgressContainer {
  COMPONENT_BODY(BoardGameContainer)
 public:
  BaseVisualProgress* VisualProgress() const override { return visualProgress_.Get(); }

 protected:
  void OnWake() override { ListenTo(*boardGameButton_); }
  void Fill(const BoardGameOnMap& board) override;

 private:
  Handle<UiButton> boardGameButton_;
  Handle<UiImage> eventIcon_;
  Handle<Countdown> timeLeftText_;
  Handle<Indicator> diceIndicator_;
  Handle<Animator> animator_;  // shows that there is something to throw
  Handle<BoardGameVisualProgress> visualProgress_;
};

}  // namespace Quorvel
