#pragma once

#include "engine/animation/Animator.h"
#include "engine/text/Label.h"
#include "engine/ui/UiImage.h"

namespace Quorvel {

// Says that a level is won, to the music of a win.
class WinBanner : public Component {
  COMPONENT_BODY(WinBanner)
 public:
  // For the level that the player stands at: before its end has been settled.
  static std::string TextOf(bool isCrownRun, bool isLevelless);

  void Show(const std::string& text, int stars);
  void Hide();
  bool IsOver() const;  // also before it shows

 private:
  static const char* AnimationFor(int stars);

  Handle<Animator> endLevelAnimator_;
  Handle<Label> endLevelText_;
  Handle<SceneObject> hint_;
  Handle<UiImage> star2_;
  SpriteRef withoutStar_;  // in the star's place where none was won
  double end_ = 0;         // in the engine's time
};

}  // namespace Quorvel
