#include "ui/widgets/InterfaceOptions.h"

#include "core/Assert.h"
#include "meta/account/PopupSettings.h"
#include "presentation/audio/AudioController.h"
#include "presentation/popups/PopupManager.h"

namespace Quorvel {

ENUM(OptionType, Facebook, Music, Sound, Info, Quit, SettingsClose)
COMPONENT(InterfaceOptionButton, Component, FIELDS(type_), METHODS(OnPressed))
COMPONENT(InterfaceOptionToggle, InterfaceOptionButton, FIELDS(offIcon_, onIcon_))

void InterfaceOptionButton::SetActive(bool isActive) {
  active_ = isActive;
  Object().SetActive(isActive);
}

void InterfaceOptionButton::OnPressed() {
  AudioController& audio = AudioController::Instance();
  switch (type_) {
    case OptionType::Music:
      return audio.SetMusicEnabled(!audio.MusicEnabled());
    case OptionType::Sound:
      return audio.SetSoundEnabled(!audio.SoundEnabled());
    case OptionType::Info:
      PopupManager::Instance().ShowPopup<PopupSettings>();
      return;
    case OptionType::SettingsClose:
      return;
    case OptionType::Facebook:
    case OptionType::Quit:
      Assert::IsTrue(false, [&] { return fmt::format("Option type '{}' not supported!", NameOf(type_)); });
  }
}

void InterfaceOptionToggle::OnPressed() {
  InterfaceOptionButton::OnPressed();
  UpdateState();
}

void InterfaceOptionToggle::SetIsToggleOn(bool isOn) {
  isToggleOn_ = isOn;
  onIcon_->SetEnabled(isOn);
  offIcon_->SetEnabled(!isOn);
}

void InterfaceOptionToggle::UpdateState() {
  const AudioController& audio = AudioController::Instance();
  if (Type() == OptionType::Sound) SetIsToggleOn(audio.SoundEnabled());
  if (Type() == OptionType::Music) SetIsToggleOn(audio.MusicEnabled());
}

}  // namespace Quorvel
