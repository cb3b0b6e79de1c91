#pragma once

#include <deque>

#include "engine/audio/Sound.h"

namespace Quorvel {

// The next samples in a buffer of the sound device, for whoever deletes it.
unsigned MakeBuffer(SoundReader& sound, int count, bool isHeard = true);

// Feeds a voice of the sound device with a long sound, piece by piece: the memory holds four seconds
// of it.
class SoundStream {
 public:
  SoundStream(const Sound& sound, unsigned voice, int start);
  ~SoundStream();  // after that of its voice
  SoundStream(const SoundStream&) = delete;

  // Adds one piece of a quarter of a second, so that no frame notices. What nobody hears isn't decoded: only
  // its length counts.
  void Feed(bool loops, bool isHeard);
  bool HasEnded() const { return next_ == count_; }  // nothing is left but what the voice has
  int Position() const;

 private:
  struct Piece {
    unsigned Buffer;
    int Start;
  };
  void Drop();  // the first piece

  SoundReader reader_;
  unsigned voice_;
  int count_, next_;
  std::deque<Piece> pieces_;  // that the voice has
};

}  // namespace Quorvel
