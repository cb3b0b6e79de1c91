#pragma once

#include "engine/animation/Animated.h"

namespace Quorvel {

class SkeletalAnimation;

// An animation that was set on a track. Harmless when another one has taken its place.
class TrackEntry {
 public:
  // Begin at this second of the animation.
  void SetStartTime(double seconds);

 private:
  friend class SkeletalAnimation;
  Handle<SkeletalAnimation> owner_;
  int track_ = 0;
  std::uint32_t number_ = 0;
};

// A figure of several sprites that moves by named animations: the states of its controller. Tracks play at
// the same time, and a higher one wins where both move a part, as a blink does over an idle figure. An
// animation that is over stays as it ended on track 0; on higher tracks it gives the figure back.
class SkeletalAnimation : public Animated {
  COMPONENT_BODY(SkeletalAnimation)
 public:
  static constexpr int TrackCount = 2;
  TrackEntry Set(int track, std::string_view name, bool loop);
  void Clear(int track);
  // What plays on the track, or "".
  std::string Current(int track);

 protected:
  int Tracks() const override { return TrackCount; }
  void MoveOn(double deltaTime, std::vector<ClipMethod>& calls) override;

 private:
  friend class TrackEntry;
  std::array<std::uint32_t, TrackCount> numbers_{};  // of the entries that play
};

}  // namespace Quorvel
