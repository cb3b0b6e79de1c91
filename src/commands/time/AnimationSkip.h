#pragma once

#include "commands/time/Skip.h"
#include "core/services/Service.h"

namespace Quorvel {

// Jumps over an animation by an action of whoever plays it. Only players who know the game are offered it.
// There is one for the whole game: Service<AnimationSkip>::Get().
class AnimationSkip : public Skip {
  COMPONENT_BODY(AnimationSkip)
 public:
  static constexpr int DefaultMinLevel = 15;  // an index: the player reads 16
  void AllowSkip(SkipType skipType, std::function<void()> skipAction);

 private:
  Service<AnimationSkip> service_{*this};
};

}  // namespace Quorvel
