#pragma once

#include "commands/Commands.h"
#include "engine/animation/Animator.h"
#include "engine/ui/UiImage.h"

namespace Quorvel {

// A mark in a row of them: one for each board of a chapter, filled when that is done.
class BoardProgressionItemUI : public Component {
  COMPONENT_BODY(BoardProgressionItemUI)
 public:
  // With the addresses of its pictures.
  void SetActive(bool active, std::string activeAddress, std::string inactiveAddress,
                 std::string glowAddress);
  void SetActive(bool active, bool showParticle);
  void EnableActive() { SetActive(true, false); }
  void EnableCollectParticle(bool active);
  bool IsFilled() const { return isFilled_; }

  CommandDelegate Glow();
  CommandDelegate Shine();
  void DisableAnimator() { animator_->SetEnabled(false); }  // until it glows or shines again

 protected:
  void OnWake() override;

 private:
  CommandDelegate Play(const std::string& trigger, int frames);

  Handle<UiImage> active_, inactive_, glow_;
  Handle<Animator> animator_;
  Handle<SceneObject> collectParticles_;
  std::string activeAddress_, inactiveAddress_, glowAddress_;
  bool isFilled_ = false;
};

}  // namespace Quorvel
