#pragma once

#include "engine/audio/SoundStream.h"
#include "engine/audio/SoundSystem.h"
#include "engine/scene/Component.h"

namespace Quorvel {

// Plays one sound at a time. Stops when it is disabled or destroyed.
class SoundSource : public Component {
  COMPONENT_BODY(SoundSource)
 public:
  ~SoundSource() override { Stop(); }
  const SoundRef& Clip() const { return clip_; }
  void SetClip(SoundRef clip);  // another one than before stops the old one
  float Pitch() const { return pitch_; }
  void SetPitch(float pitch) { pitch_ = pitch; }
  float Volume() const { return volume_; }  // 0 to 1
  void SetVolume(float volume) { volume_ = volume; }
  bool Loops() const { return loops_; }
  void SetLoops(bool loops) { loops_ = loops; }
  SoundGroup Group() const { return group_; }
  void SetGroup(SoundGroup group) { group_ = group; }

  // Begins at the position set since the last Play, else at the start. Refused while inactive or without
  // clip.
  void Play();
  void Stop();
  bool IsPlaying() const { return voice_ != 0; }  // true to the last sample

  // In samples of the clip, held between its first and last one. After the end it is 0.
  int Position() const;
  void SetPosition(int sample);
  void SetTime(double seconds);  // the same in seconds

 protected:
  void OnDisabled() override { Stop(); }

 private:
  friend class SoundSystem;
  SoundSystem& System() const { return GetEngine().System<SoundSystem>(); }
  void Feed();
  void Apply();           // what was set
  bool Refresh();         // false when it has ended
  bool IsSteady() const;  // goes on as it is until somebody changes it
  void Release();

  SoundRef clip_;
  float pitch_ = 1;
  float volume_ = 1;
  bool loops_ = false;
  SoundGroup group_ = SoundGroup::Effects;

  unsigned voice_ = 0;
  std::shared_ptr<SoundBuffer> buffer_;
  std::optional<SoundStream> stream_;  // in place of the buffer, when the clip is long
  int start_ = 0;
  float soundingPitch_ = 1;  // what the device knows
  bool soundsInLoop_ = false;
};

}  // namespace Quorvel
