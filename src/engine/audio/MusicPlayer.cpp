#include "engine/audio/MusicPlayer.h"

namespace Quorvel {

COMPONENT(MusicPlayer, Component)

void MusicPlayer::OnWake() {
  for (Handle<SoundSource>* source : {&current_, &outgoing_}) {
    *source = Object().Add<SoundSource>();
    (*source)->SetGroup(SoundGroup::Music);
    (*source)->SetLoops(true);
  }
}

void MusicPlayer::CrossFadeTo(SoundRef music, double seconds, bool fromLastPosition) {
  if (music == music_) return;
  if (music_) positions_[music_] = current_->Position();
  std::swap(current_, outgoing_);  // what was still fading out ends here
  music_ = std::move(music);
  fadeSpeed_ = seconds > 0 ? static_cast<float>(1 / seconds) : 1e9f;
  current_->Stop();
  current_->SetClip(music_);
  current_->SetVolume(seconds > 0 ? 0.0f : 1.0f);
  if (fromLastPosition) current_->SetPosition(positions_[music_]);
  current_->Play();
  if (seconds <= 0) outgoing_->Stop();
}

void MusicPlayer::OnFrame() {
  const float step = fadeSpeed_ * static_cast<float>(GetEngine().UnscaledDeltaTime());
  current_->SetVolume(std::min(1.0f, current_->Volume() + step));
  if (!outgoing_->IsPlaying()) return;
  outgoing_->SetVolume(outgoing_->Volume() - step);
  if (outgoing_->Volume() <= 0) outgoing_->Stop();
}

}  // namespace Quorvel
