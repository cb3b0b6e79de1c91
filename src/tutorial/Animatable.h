#pragma once

#include "commands/CommandQueue.h"
#include "engine/ui/Canvas.h"

namespace Quorvel::Tutorial {

// A piece of the lessons' overlay that comes and goes. It moves in unscaled time, and not at all while the
// overlay is hidden.
class Animatable : public Component {
  COMPONENT_BODY(Animatable)
 public:
  // Each takes the place of what runs.
  void AnimateIn();
  void AnimateOut() { Play(AnimateOutRoutine()); }
  bool IsAnimating() const { return queue_ != nullptr; }

 protected:
  void OnWake() override;
  void OnFrame() override;
  virtual Routine AnimateInRoutine() = 0;
  virtual Routine AnimateOutRoutine() = 0;
  void Play(Routine routine);
  // Until the next call; none ends it.
  void RepeatForever(CommandDelegate command);
  // Appears and from then on beckons: moves away from what its tip touches, and back.
  Routine AppearAndSway();

  Handle<CanvasGroup> targetCanvasGroup_;
  Handle<SceneObject> targetTransform_;

 private:
  std::shared_ptr<CommandQueue> queue_, repeatForeverQueue_;
  double repeatTime_ = 0;  // that the latter has not had yet
};

}  // namespace Quorvel::Tutorial
