#include "engine/audio/SoundStream.h"

#include <AL/al.h>

namespace Quorvel {
namespace {

constexpr std::size_t MostPieces = 16;
constexpr int PiecesASecond = 4;

}  // namespace

unsigned MakeBuffer(SoundReader& sound, int count, bool isHeard) {
  const std::vector<std::int16_t> samples = sound.Read(count, isHeard);
  unsigned buffer = 0;
  alGenBuffers(1, &buffer);
  alBufferData(buffer, sound.ChannelCount() == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, samples.data(),
               static_cast<ALsizei>(samples.size() * sizeof(std::int16_t)), sound.SampleRate());
  return buffer;
}

SoundStream::SoundStream(const Sound& sound, unsigned voice, int start)
    : reader_(sound), voice_(voice), count_(sound.SampleCount()), next_(start) {
  reader_.Seek(start);
}

SoundStream::~SoundStream() {
  while (!pieces_.empty()) Drop();
}

void SoundStream::Drop() {
  alDeleteBuffers(1, &pieces_.front().Buffer);
  pieces_.pop_front();
}

void SoundStream::Feed(bool loops, bool isHeard) {
  ALint played = 0;
  alGetSourcei(voice_, AL_BUFFERS_PROCESSED, &played);
  for (; played > 0; --played) {
    unsigned buffer = 0;
    alSourceUnqueueBuffers(voice_, 1, &buffer);
    Drop();
  }
  if (loops && next_ == count_) reader_.Seek(next_ = 0);
  if (next_ == count_ || pieces_.size() == MostPieces) return;
  const int length = std::min(reader_.SampleRate() / PiecesASecond, count_ - next_);
  const Piece& piece = pieces_.emplace_back(MakeBuffer(reader_, length, isHeard), next_);
  next_ += length;
  alSourceQueueBuffers(voice_, 1, &piece.Buffer);
}

int SoundStream::Position() const {
  ALint offset = 0;
  alGetSourcei(voice_, AL_SAMPLE_OFFSET, &offset);
  return pieces_.empty() ? next_ % count_ : (pieces_.front().Start + offset) % count_;
}

}  // namespace Quorvel
