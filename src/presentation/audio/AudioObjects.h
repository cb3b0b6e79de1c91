#pragma once

#include "core/types/Sounds.h"
#include "engine/audio/Sound.h"

namespace Quorvel {

// What one effect plays. `Sounds` are its takes; an index beyond them counts as the last one.
template <class T>
struct BaseSoundEffect {
  T type{};
  bool duckMusic = false;  // the music steps back while it sounds
  int lastPlayedIndex = -1;

  // Of those that sound in the same moment.
  int countInMoment = 0;
  double momentEnd = 0;
};

struct AudioObject : BaseSoundEffect<SoundEffectType> {
  std::vector<SoundRef> sounds;

  int SoundsCount() const { return static_cast<int>(sounds.size()); }
  SoundRef GetClip(int index, bool onFire) const;
};

struct FireAudioClip {
  SoundRef normalSound, onFireSound;
  const SoundRef& GetAudioClip(bool onFire) const { return onFire ? onFireSound : normalSound; }
};
struct FireAudioObject : BaseSoundEffect<FireSoundEffectType> {
  std::vector<FireAudioClip> sounds;

  int SoundsCount() const { return static_cast<int>(sounds.size()); }
  SoundRef GetClip(int index, bool onFire) const;
};

struct MusicObject {
  MusicType type = MusicType::None;
  SoundRef intro;           // before the music, unless that goes on where it was left
  bool introAsSFX = false;  // heard also by players who switched the music off
  SoundRef music;
  float volume = 1;
  bool loop = true;
  int lastPosition = 0;  // in samples
};

}  // namespace Quorvel
