#pragma once

#include "engine/text/Label.h"
#include "ui/map/FreezableContainer.h"
#include "ui/map/VisualProgress.h"

namespace Quorvel {

// The player's stars, as the end of a level shows them.
class StarsVisualProgress : public BaseVisualProgress {
  COMPONENT_BODY(StarsVisualProgress)
 public:
  void Refresh(int amount) override;
  void UpdateWith(int amount) override;

 private:
  Handle<Label> starsText_;
};

// Keeps the stars of won levels. The map doesn't show it: a level's end borrows its counter.
class StarChestContainer : public FreezableContainer, public IVisualProgressContainer {
  COMPONENT_BODY(StarChestContainer)
 public:
  RunnableOrderId OrderId() const override { return RunnableOrderId::StarChestContainer; }
  bool ShouldBeActive() const override { return false; }
  void UpdateContent() override {}
  BaseVisualProgress* VisualProgress() const override { return visualProgress_.Get(); }

 private:
  Handle<StarsVisualProgress> visualProgress_;
};

}  // namespace Quorvel
