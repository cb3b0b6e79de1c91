#pragma once

#include "engine/audio/SoundSource.h"

namespace Quorvel {

// Plays one piece of music at a time, in a loop, and fades from one to the next. Remembers where each
// stopped.
class MusicPlayer : public Component {
  COMPONENT_BODY(MusicPlayer)
 public:
  // None fades to silence. A piece that already plays goes on.
  void CrossFadeTo(SoundRef music, double seconds = 0.5, bool fromLastPosition = false);
  const SoundRef& Music() const { return music_; }

 protected:
  void OnWake() override;
  void OnFrame() override;

 private:
  Handle<SoundSource> current_, outgoing_;
  SoundRef music_;
  std::unordered_map<SoundRef, int> positions_;
  float fadeSpeed_ = 0;  // volume a second
};

}  // namespace Quorvel
