#pragma once

#include "core/services/Service.h"

namespace Quorvel {

enum class SoundEffectType;  // core/types/Sounds.h, for those who name one
enum class FireSoundEffectType;
inline constexpr SoundEffectType NoSound{-1};

// How a sound effect is played. Effects may have several clips; `Index` chooses one.
struct AudioOptions {
  float Pitch = 1;
  int Index = 0;
  float Volume = 1;
  float Time = 0;              // where in the clip to begin, in seconds; below 0 counts as 0
  float LoopDuration = 0;      // repeats the clip for so long
  bool PlayNextIndex = false;  // the clip behind the one played last, in place of Index
};

// Sound effects, as cards, commands and popups ask for them.
class IAudio {
 public:
  virtual ~IAudio() = default;
  virtual void PlayAudio(SoundEffectType type, const AudioOptions& options = {}) = 0;
  virtual void PlayAudio(FireSoundEffectType type, const AudioOptions& options = {}) = 0;
  virtual void PlayRandomAudio(SoundEffectType type, float pitch = 1, float volume = 1) = 0;
  virtual void PlayRandomAudio(FireSoundEffectType type, float pitch = 1, float volume = 1) = 0;
  virtual void ResetIndexOn(SoundEffectType type) = 0;  // the next stepping play begins with the first clip
  // A button covers the sound of the popup that it opens or closes.
  virtual void PlayButtonSound(SoundEffectType type) { PlayRandomAudio(type, 1, 1); }
  virtual void PlayPUSound(SoundEffectType type) { PlayAudio(type, {}); }
};

// Nothing sounds while nobody provides the service.
template <class Type>
void PlayAudio(Type type, const AudioOptions& options = {}) {
  if (IAudio* audio = Service<IAudio>::Get()) audio->PlayAudio(type, options);
}
template <class Type>
void PlayRandomAudio(Type type, float pitch = 1, float volume = 1) {
  if (IAudio* audio = Service<IAudio>::Get()) audio->PlayRandomAudio(type, pitch, volume);
}

inline void PlayButtonSound(SoundEffectType type) {
  if (IAudio* audio = Service<IAudio>::Get()) audio->PlayButtonSound(type);
}
inline void PlayPUSound(SoundEffectType type) {
  if (IAudio* audio = Service<IAudio>::Get()) audio->PlayPUSound(type);
}

}  // namespace Quorvel
