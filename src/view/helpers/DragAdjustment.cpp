/*
 * Sets the input system's drag threshold once, as a share of the screen's width. References left
 * unbound are looked up from the canvas scaler above; without them the threshold stays as it was.
 */
#include "view/helpers/DragAdjustment.h"

#include "commands/Commands.h"
#include "engine/Engine.h"
#include "engine/input/InputSystem.h"

namespace Quorvel {

COMPONENT(DragAdjustment, Component,
          FIELDS(waitingSteps_, dragThresholdLength_, (referenceScaler_, MayBeUnbound),
                 (screen_, MayBeUnbound)))

void DragAdjustment::OnStart() {
  if (!referenceScaler_) referenceScaler_ = Object().GetAbove<CanvasScaler>();
  if (!screen_ && referenceScaler_) screen_ = UiRect::Of(referenceScaler_->Object());
  StartRoutine(Adjust());
}

Routine DragAdjustment::Adjust() {
  if (waitingSteps_ > 0) co_yield Commands::WaitForFrames(waitingSteps_);
  if (!referenceScaler_ || !screen_) co_return;
  const float width = screen_->Size().x * referenceScaler_->PixelsPerUnit();
  // At a width of 1000 pixels and a dragThresholdLength_ of 1 this gives 40; fractions are cut
  // off.
  GetEngine().System<InputSystem>().SetDragThreshold(static_cast<int>(dragThresholdLength_ * width * 0.04f));
}

}  // namespace Quorvel
