#include "engine/audio/SoundSource.h"

#include <AL/al.h>

#include "base/Log.h"

namespace Quorvel {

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
  buffer_ = system.Buffer(clip_);
  start_ = start;
  system.playing_.push_back(this);
  Refresh();
}

bool SoundSource::IsSteady() const {
  return hasBegun_ && soundsInLoop_ && loops_ && soundingPitch_ == pitch_ && IsActiveAndEnabled();
}

bool SoundSource::Refresh() {
  if (!IsActiveAndEnabled()) return false;  // went before it was ever switched on
  if (!hasBegun_) {
    if (!buffer_->IsReady()) return true;
    alSourcei(voice_, AL_BUFFER, static_cast<ALint>(buffer_->Id()));
    alSourcei(voice_, AL_SOURCE_RELATIVE, AL_TRUE);
    alSourcei(voice_, AL_SAMPLE_OFFSET, std::clamp(start_, 0, clip_->SampleCount() - 1));
  }
  alSourcef(voice_, AL_GAIN, std::clamp(volume_, 0.0f, 1.0f) * System().GroupGain(group_));
  alSourcef(voice_, AL_PITCH, std::clamp(pitch_, 0.01f, 10.0f));
  alSourcei(voice_, AL_LOOPING, loops_);
  soundingPitch_ = pitch_;
  soundsInLoop_ = loops_;
  if (!hasBegun_) {
    hasBegun_ = true;
    start_ = 0;
    alSourcePlay(voice_);
    return true;
  }
  ALint state = 0;
  alGetSourcei(voice_, AL_SOURCE_STATE, &state);
  return state == AL_PLAYING;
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
  hasBegun_ = false;
  buffer_.reset();
}

int SoundSource::Position() const {
  if (!hasBegun_) return start_;
  System().CatchUp();
  ALint position = 0;
  alGetSourcei(voice_, AL_SAMPLE_OFFSET, &position);
  return position;
}

void SoundSource::SetPosition(int sample) {
  start_ = clip_ ? std::clamp(sample, 0, clip_->SampleCount() - 1) : 0;
  if (!hasBegun_) return;
  System().CatchUp();
  alSourcei(voice_, AL_SAMPLE_OFFSET, start_);
}

void SoundSource::SetTime(double seconds) {
  const double sample = clip_ ? seconds * clip_->SampleRate() : 0;
  SetPosition(static_cast<int>(std::clamp(sample, 0.0, 1e9)));
}

}  // namespace Quorvel
