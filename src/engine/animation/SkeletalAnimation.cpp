/*
 * Plays states of the controller's first layer by name on a few tracks. Each Set or Clear counts
 * up the number of its track, and a TrackEntry acts only while its own number is still the current
 * one.
 */
#include "engine/animation/SkeletalAnimation.h"

namespace Quorvel {

COMPONENT(SkeletalAnimation, Animated)

void TrackEntry::SetStartTime(double seconds) {
  SkeletalAnimation* owner = owner_.Get();
  if (owner && owner->numbers_[static_cast<std::size_t>(track_)] == number_) {
    owner->Player().SetTime(track_, seconds);
  }
}

TrackEntry SkeletalAnimation::Set(int track, std::string_view name, bool loop) {
  const int state = controller_ ? controller_->Layers[0].Find(name) : -1;
  // Without a controller the state is -1, so this check also covers that case.
  if (state < 0 || track < 0 || track >= TrackCount) {
    Log::Error("{} has no animation \"{}\" for track {}", Object().Path(), name, track);
    return {};
  }
  const ClipState& wanted = controller_->Layers[0].States[static_cast<std::size_t>(state)];
  Player().Play(track, state, 0, wanted.Blend, loop);
  TrackEntry entry;
  entry.owner_ = this;
  entry.track_ = track;
  entry.number_ = ++numbers_[static_cast<std::size_t>(track)];
  return entry;
}

void SkeletalAnimation::Clear(int track) {
  if (!controller_) return;
  // Makes entries handed out earlier for this track stale.
  ++numbers_[static_cast<std::size_t>(track)];
  Player().Stop(track);
}

std::string SkeletalAnimation::Current(int track) {
  const int state = controller_ ? Player().State(track) : -1;
  return state < 0 ? "" : controller_->Layers[0].States[static_cast<std::size_t>(state)].Name;
}

void SkeletalAnimation::MoveOn(double deltaTime, std::vector<ClipMethod>& calls) {
  if (Player().IsResting()) return Settle();
  if (deltaTime <= 0) return;
  for (int track = 0; track < TrackCount; ++track) {
    // Track 0 is exempt, so its last pose stays.
    if (Player().Advance(track, deltaTime, calls) >= 0 && track > 0) Player().Stop(track);
  }
  // Writes once, after both tracks have advanced.
  Player().Write();
}

}  // namespace Quorvel
