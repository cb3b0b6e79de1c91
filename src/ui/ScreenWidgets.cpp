#include "ui/ScreenWidgets.h"

#include "commands/time/ClockManager.h"
#include "commands/TransformTweens.h"
#include "core/Assert.h"
#include "engine/Engine.h"
#include "engine/input/InputSystem.h"
#include "framework/DataFramework.h"
#include "presentation/popups/PopupManager.h"
#include "ui/map/PopupWorldOverview.h"

namespace Quorvel {

COMPONENT(GameplayView, Component, FIELDS(safeArea_))
COMPONENT(ClockView, Component,
          FIELDS(rotationTransform_, stepDuration_, delayBetweenSteps_, stepDegree_, doSyncGlobally_))
COMPONENT(WorldOverviewButton, Component, FIELDS(), METHODS(OnClick))

Routine GameplayView::FitLater() {
  co_yield {};
  safeArea_->Fit();
  co_yield {};
  for (ResizableBehaviour* resizable : Object().AllBelow<ResizableBehaviour>(true)) resizable->Resize();
}

void ClockView::OnWake() {
  Assert::IsTrue(doSyncGlobally_ || (stepDuration_ > 0 && delayBetweenSteps_ > 0 && stepDegree_ != 0),
                 "the steps of a clock");
}

void ClockView::OnEnabled() {
  if (doSyncGlobally_) DataFramework::Instance()->ClockManager().Register(rotationTransform_);
}

void ClockView::OnDisabled() {
  if (DataFramework::IsNotNull()) DataFramework::Instance()->ClockManager().Deregister(rotationTransform_);
}

void ClockView::OnFrame() {
  if (doSyncGlobally_) return;
  if (!queue_.HasWork()) {
    const glm::quat step = glm::angleAxis(glm::radians(stepDegree_), glm::vec3(0, 0, 1));
    queue_.Enqueue(Commands::RotateBy(*rotationTransform_, step, stepDuration_, Ease::OutBounce(), true),
                   Commands::WaitForSeconds(delayBetweenSteps_));
  }
  queue_.Update(GetEngine().DeltaTime());
}

void WorldOverviewButton::OnClick() {
  const float way = std::abs(previousDragValue_.x - currentDragValue_.x);
  const bool isScroll = way > static_cast<float>(GetEngine().System<InputSystem>().DragThreshold());
  previousDragValue_ = currentDragValue_ = {};
  if (!isScroll)
    PopupManager::Instance().ShowPopup<PopupWorldOverview>(std::make_shared<WorldOverviewData>());
}

}  // namespace Quorvel
