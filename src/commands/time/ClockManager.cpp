#include "commands/time/ClockManager.h"

#include "base/Contains.h"
#include "commands/TransformTweens.h"
#include "core/Assert.h"
#include "core/DateTime.h"
#include "engine/Engine.h"

namespace Quorvel {

COMPONENT(ClockManager, Component, FIELDS(stepDuration_, delayBetweenSteps_, stepDegree_))

namespace {

glm::quat AboutZ(float degrees) { return glm::angleAxis(glm::radians(degrees), glm::vec3(0, 0, 1)); }

int CurrentSecond() {
  const auto seconds = std::chrono::floor<std::chrono::seconds>(UtcNow()).time_since_epoch().count();
  return static_cast<int>(seconds % 60);
}

}  // namespace

void ClockManager::OnWake() {
  Assert::IsTrue(stepDuration_ > 0, "stepDuration > 0");
  Assert::IsTrue(delayBetweenSteps_ > 0, "delayBetweenSteps > 0");
  Assert::IsTrue(stepDegree_ != 0, "stepDegree != 0");
  globalRotationRef_ = {[this] { return globalRotation_; },
                        [this](const glm::quat& rotation) {
                          globalRotation_ = glm::normalize(rotation);  // else it drifts over the hours
                          std::erase_if(rotationReferences_, [](const auto& hand) { return !hand; });
                          for (const auto& hand : rotationReferences_)
                            hand->SetLocalRotation(globalRotation_);
                        }};
}

void ClockManager::Register(Handle<SceneObject> hand) {
  if (!hand || Contains(rotationReferences_, hand)) return;
  const double steps = std::fmod(GetEngine().UnscaledTime(), 4);
  hand->SetLocalRotation(AboutZ(stepDegree_ * static_cast<float>(steps)));
  rotationReferences_.push_back(hand);
}

void ClockManager::Deregister(Handle<SceneObject> hand) { std::erase(rotationReferences_, hand); }

void ClockManager::OnFrame() {
  if (rotationReferences_.empty()) return;  // nobody sees a clock
  queue_.Update(GetEngine().DeltaTime());
  const int second = CurrentSecond();
  if (second == lastUpdateSecond_) return;
  lastUpdateSecond_ = second;
  if (queue_.HasWork()) queue_.RunToEnd();
  if (stepDuration_ <= 0) return;  // reported when it woke
  queue_.Enqueue(Commands::Sequence(
      Commands::RotateBy(globalRotationRef_, AboutZ(stepDegree_), stepDuration_, Ease::OutBounce()),
      Commands::WaitForSecondsSafe(delayBetweenSteps_)));
}

}  // namespace Quorvel
