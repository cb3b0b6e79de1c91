#pragma once

#include "engine/animation/Animator.h"
#include "engine/text/Label.h"

namespace Quorvel {

// Says that a level is won, to the music of a win.
class WinBanner : public Component {
  COMPONENT_BODY(WinBanner)
 public:
  // For the level that the player stands at: before its end has been settled.
  static std::string TextOf(bool isCrownRun, bool isLevelless);
  static std::string AnimationFor(int stars);

  void Show(const std::string& text, const std::string& animation);
  void Hide();
  bool IsOver() const;  // also before it shows

 private:
  Handle<Animator> endLevelAnimator_;
  Handle<Label> endLevelText_;
  Handle<SceneObject> hint_;
  double end_ = 0;  // in the engine's time
};

}  // namespace Quorvel
