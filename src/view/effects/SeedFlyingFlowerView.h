#pragma once

#include "commands/Commands.h"
#include "engine/animation/Animator.h"
#include "view/children/ColorThemes.h"

namespace Quorvel::View {

// A cut flower on its way to its vase.
class SeedFlyingFlowerView : public Component {
  COMPONENT_BODY(SeedFlyingFlowerView)
 public:
  static constexpr int FlyDuration = 60;  // frames
  struct SeedConstraintTheme : ColorTheme {
    SpriteRef flowerBack, flowerL, flowerR, flowerFront;
  };

  void UpdateContent(SeedColors color);
  // To where the target is now; it takes a second.
  CommandDelegate FlyTo(Handle<SceneObject> target);

 protected:
  void OnWake() override;

 private:
  Handle<Animator> flyAnimator_;
  std::vector<SeedConstraintTheme> colors_;
  SpriteRendererRef flowerBack_, flowerL_, flowerR_, flowerFront_;
};

}  // namespace Quorvel::View
