#include "ui/widgets/StepwiseRotatingComponent.h"

#include "commands/TransformTweens.h"
#include "engine/Engine.h"

namespace Quorvel {

COMPONENT(StepwiseRotatingComponent, Component,
          FIELDS(rotationTransform_, stepDegree_, stepDuration_, delayBetweenSteps_, immutable_))

CommandDelegate StepwiseRotatingComponent::Step() const {
  const glm::quat turn = glm::angleAxis(glm::radians(static_cast<float>(stepDegree_)), glm::vec3(0, 0, 1));
  return Commands::Sequence(
      Commands::RotateBy(*rotationTransform_, turn, stepDuration_, Ease::OutBounce(), true),
      Commands::WaitForSecondsSafe(delayBetweenSteps_));
}

void StepwiseRotatingComponent::OnWake() {
  if (immutable_ && rotationTransform_) commandQueue_.Enqueue(Commands::RepeatForever({Step()}));
}

void StepwiseRotatingComponent::OnFrame() {
  if (!immutable_ && !commandQueue_.HasWork() && rotationTransform_) commandQueue_.Enqueue(Step());
  commandQueue_.Update(GetEngine().DeltaTime());
}

}  // namespace Quorvel
