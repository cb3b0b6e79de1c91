#pragma once

#include "engine/template/Template.h"

namespace Quorvel::View {

// Stored as frames, of which 60 make a second; read as seconds.
struct RemainingCardsEffectAnimValues {
  int interval = 0;  // between two cards
  int startToFade = 0;
  int fadingDuration = 0;
  int noGoldRestTimeout = 0;  // the rest when no gold is won

  float Interval() const { return interval / 60.0f; }
  float StartToFade() const { return startToFade / 60.0f; }
  float FadingDuration() const { return fadingDuration / 60.0f; }
  float NoGoldRestTimeout() const { return noGoldRestTimeout / 60.0f; }
};

// The timings of rewards, for all that celebrate them.
class AnimationValuesProvider : public DataAsset {
  COMPONENT_BODY(AnimationValuesProvider)
 public:
  const RemainingCardsEffectAnimValues& RemainingCardsEffectValues() const { return remainingCardsEffect_; }

 private:
  RemainingCardsEffectAnimValues remainingCardsEffect_;
};

}  // namespace Quorvel::View
