#pragma once

#include "core/services/Service.h"

namespace Quorvel {

enum class MusicType;  // core/types/Sounds.h

// Background music.
class IMusic {
 public:
  virtual ~IMusic() = default;
  // Within that many seconds. Either from the beginning or from where the new music was left.
  virtual void CrossFadeMusicTo(MusicType type, bool startOnLastPosition, double duration) = 0;
};

// Nothing changes where nobody plays music.
inline void FadeMusicTo(MusicType type, bool startOnLastPosition, double duration = 0.5) {
  if (IMusic* music = Service<IMusic>::Get()) music->CrossFadeMusicTo(type, startOnLastPosition, duration);
}

}  // namespace Quorvel
