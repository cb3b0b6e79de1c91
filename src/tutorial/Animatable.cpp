#include "tutorial/Animatable.h"

#include "commands/ColorTweens.h"
#include "commands/TransformTweens.h"
#include "core/Assert.h"
#include "engine/Engine.h"

namespace Quorvel::Tutorial {

COMPONENT(Animatable, Component, FIELDS(targetCanvasGroup_, targetTransform_))

void Animatable::OnWake() {
  Assert::IsNotNull(targetCanvasGroup_.Get(), "targetCanvasGroup != null");
  Assert::IsNotNull(targetTransform_.Get(), "targetTransform != null");
}

void Animatable::OnFrame() {
  double time = GetEngine().UnscaledDeltaTime();
  repeatTime_ += time;
  if (const auto queue = queue_; queue && queue->Update(time) && queue_ == queue) queue_.reset();
  // What beckons until somebody taps moves by a pixel or two: every third frame shows enough of that.
  constexpr double step = 0.045;
  if (repeatTime_ < step) return;
  double passed = std::exchange(repeatTime_, 0);
  if (const auto queue = repeatForeverQueue_) queue->Update(passed);
}

// Hidden at once: the routine begins with the next frame.
void Animatable::AnimateIn() {
  targetCanvasGroup_->SetAlpha(0);
  RepeatForever({});
  Play(AnimateInRoutine());
}

void Animatable::Play(Routine routine) {
  queue_ = std::make_shared<CommandQueue>();
  queue_->Enqueue(std::move(routine));
}

void Animatable::RepeatForever(CommandDelegate command) {
  repeatForeverQueue_.reset();
  if (!command) return;
  repeatForeverQueue_ = std::make_shared<CommandQueue>();
  repeatForeverQueue_->Enqueue(Commands::RepeatForever({std::move(command)}));
}

Routine Animatable::AppearAndSway() {
  const auto swing = [this] {
    constexpr glm::vec3 rest(0), away(0, 10, 0);
    return Commands::Sequence(
        Commands::Parallel(Commands::MoveTo(*targetTransform_, away, 0.3, Ease::InOutSin(), true),
                           Commands::ScaleTo(*targetTransform_, 0.9f, 0.3, Ease::InQuad())),
        Commands::Parallel(Commands::MoveTo(*targetTransform_, rest, 0.6, Ease::InOutSin(), true),
                           Commands::ScaleTo(*targetTransform_, 1, 0.6, Ease::OutQuad())));
  };
  targetTransform_->SetLocalScale(glm::vec3(1.2f));
  co_yield Commands::Parallel(Commands::AlphaTo(targetCanvasGroup_, 1, 0.3, Ease::InQuad()), swing());
  RepeatForever(swing());
}

}  // namespace Quorvel::Tutorial
