#pragma once

#include "engine/particles/ParticleSystem.h"

namespace Quorvel::View {

// Flames around a card that is played while the combo bar burns.
class OnFireEffect : public Component {
  COMPONENT_BODY(OnFireEffect)
 public:
  const Handle<ParticleSystem>& OnFirePS() const { return onFirePS_; }

 private:
  Handle<ParticleSystem> onFirePS_;
};

}  // namespace Quorvel::View
