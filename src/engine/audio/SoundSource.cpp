#include "engine/audio/SoundSource.h"

#include <AL/al.h>

#include "base/Log.h"

namespace Quorvel {
namespace {

constexpr double LongSound = 5;  // seconds

}  // namespace

ENUM(SoundGroup, Music, Effects, DuckingEffects)
COMPONENT(SoundSource, Component, FIELDS(clip_, pitch_, volume_, loops_, group_), METHODS(Play, Stop))

void SoundSource::SetClip(SoundRef clip) {
  if (clip == clip_) return;
  Stop();
  clip_ = std::move(clip);
}

void SoundSource::Play() {
  const int start = start_;
  Stop();
  if (!clip_ || !IsActiveAndEnabled()) return;
  SoundSystem& system = System();
  system.CatchUp();
  alGetError();
  alGenSources(1, &voice_);
  if (alGetError() != AL_NO_ERROR) {  // a few hundred at once are possible
    voice_ = 0;
    Log::Warning("too many sounds at once: {} is left out", clip_->Name());
    return;
  }
  if (clip_->Length() > LongSound) {
    stream_.emplace(*clip_, voice_, start);
  } else {
    buffer_ = system.Buffer(clip_);
    alSourcei(voice_, AL_BUFFER, static_cast<ALint>(buffer_->Id()));
    alSourcei(voice_, AL_SAMPLE_OFFSET, start);
  }
  alSourcei(voice_, AL_SOURCE_RELATIVE, AL_TRUE);
  system.playing_.push_back(this);
  Apply();
  alSourcePlay(voice_);
}

bool SoundSource::IsSteady() const {
  return soundsInLoop_ && loops_ && soundingPitch_ == pitch_ && IsActiveAndEnabled();
}

void SoundSource::Feed() {
  if (stream_) stream_->Feed(loops_, System().IsHeard());
}

void SoundSource::Apply() {
  Feed();
  alSourcef(voice_, AL_GAIN, std::clamp(volume_, 0.0f, 1.0f) * System().GroupGain(group_));
  alSourcef(voice_, AL_PITCH, std::clamp(pitch_, 0.01f, 10.0f));
  alSourcei(voice_, AL_LOOPING, loops_ && !stream_);
  soundingPitch_ = pitch_;
  soundsInLoop_ = loops_;
}

bool SoundSource::Refresh() {
  if (!IsActiveAndEnabled()) return false;  // went before it was ever switched on
  Apply();
  ALint state = 0;
  alGetSourcei(voice_, AL_SOURCE_STATE, &state);
  if (state == AL_PLAYING) return true;
  if (!stream_ || (stream_->HasEnded() && !loops_)) return false;
  alSourcePlay(voice_);  // nobody fed it for a while, as when the program was paused
  return true;
}

void SoundSource::Stop() {
  start_ = 0;
  if (!voice_) return;
  SoundSystem& system = System();
  system.MakeCurrent();
  std::erase(system.playing_, this);
  Release();
}

void SoundSource::Release() {
  alDeleteSources(1, &voice_);
  voice_ = 0;
  buffer_.reset();
  stream_.reset();
}

int SoundSource::Position() const {
  if (!voice_) return start_;
  System().CatchUp();
  if (stream_) return stream_->Position();
  ALint position = 0;
  alGetSourcei(voice_, AL_SAMPLE_OFFSET, &position);
  return position;
}

void SoundSource::SetPosition(int sample) {
  start_ = clip_ ? std::clamp(sample, 0, clip_->SampleCount() - 1) : 0;
  if (!voice_) return;
  if (stream_) return Play();
  System().CatchUp();
  alSourcei(voice_, AL_SAMPLE_OFFSET, start_);
}

void SoundSource::SetTime(double seconds) {
  const double sample = clip_ ? seconds * clip_->SampleRate() : 0;
  SetPosition(static_cast<int>(std::clamp(sample, 0.0, 1e9)));
}

}  // namespace Quorvel
