#pragma once

#include "engine/animation/Animator.h"
#include "engine/ui/UiImage.h"

namespace Quorvel {

// The garden at rest, in the place of an ad: seen for five seconds, however fast the game runs. It lies over
// everything, so that neither taps nor the back key reach what is below.
class AdPicture : public Component {
  COMPONENT_BODY(AdPicture)
 public:
  static constexpr double Duration = 5;
  std::function<void()> OnSeen;  // once, when they are over; it stays until it is told to go

  void End();         // fades out; what lies below works again at once
  void OnFadedOut();  // called by its clip

 protected:
  void OnWake() override;
  void OnFrame() override;

 private:
  Handle<Animator> animator_;
  Handle<UiImage> ring_;
  double time_ = 0;
  Subscription backKey_;
};

}  // namespace Quorvel
