#pragma once

#include "base/Routine.h"
#include "engine/animation/Animator.h"

namespace Quorvel::View {

class CardView;

// A short shake around a card that cannot be played. Its animator shakes the card holder by itself.
class UnplayableCardView : public Component {
  COMPONENT_BODY(UnplayableCardView)
 public:
  // Takes the card in, gives it back to its parent after the shake, and goes.
  Routine ShowCardNotPlayable(Handle<CardView> card);

 protected:
  void OnWake() override;

 private:
  Handle<SceneObject> cardHolder_;
  Handle<Animator> unplayableAnimator_;
  double animationDuration_ = 0;  // frames, 60 a second
};

}  // namespace Quorvel::View
