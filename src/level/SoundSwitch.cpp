#include "level/SoundSwitch.h"

#include "presentation/audio/AudioController.h"

namespace Quorvel {

COMPONENT(SoundSwitch, Component, FIELDS((isMusic_, As("isMusic")), icon_), METHODS(OnClicked))

void SoundSwitch::OnClicked() {
  AudioController& audio = AudioController::Instance();
  isMusic_ ? audio.SetMusicEnabled(!audio.MusicEnabled()) : audio.SetSoundEnabled(!audio.SoundEnabled());
  ShowState();
}

void SoundSwitch::ShowState() {
  const AudioController& audio = AudioController::Instance();
  icon_->SetAlpha((isMusic_ ? audio.MusicEnabled() : audio.SoundEnabled()) ? 1 : 0.35f);
}

}  // namespace Quorvel
