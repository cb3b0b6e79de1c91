#pragma once

#include "base/Curve.h"
#include "base/Routine.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/template/Template.h"
#include "model/cards/ValueCardData.h"

namespace Quorvel::View {

// The burst when a wildcard that lay on the board is played, in the colour to which it is restricted.
class WildCardBoardView : public Component {
  COMPONENT_BODY(WildCardBoardView)
 public:
  static Routine ShowAndDestroyMatchEffect(TemplateRef blueprint, Handle<SceneObject> newParent,
                                           std::optional<CardColor> color);
  const Gradient& GetGradient(std::optional<CardColor> color) const;

 protected:
  void OnWake() override;

 private:
  Gradient normalGradient_, redGradient_, blackGradient_;
  Handle<ParticleSystem> burstParticle_;
  Subscription runToEnd_;
  double animationDuration_ = 0;  // frames, 60 a second
};

}  // namespace Quorvel::View
