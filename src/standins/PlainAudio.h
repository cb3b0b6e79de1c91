#pragma once

#include "core/services/Audio.h"
#include "engine/audio/SoundSource.h"

namespace Quorvel {

// Plays sound effects by their names, each of them on the next free source.
class PlainAudio final : public IAudio {
 public:
  explicit PlainAudio(Engine& engine);

  void PlayAudio(SoundEffectType type, const AudioOptions& options) override;
  void PlayAudio(FireSoundEffectType type, const AudioOptions& options) override;
  void PlayRandomAudio(SoundEffectType type, float pitch, float volume) override;
  void PlayRandomAudio(FireSoundEffectType type, float pitch, float volume) override;
  void ResetIndexOn(SoundEffectType type) override;

 private:
  struct Clips {
    std::vector<SoundRef> All;
    int Last = -1;
    std::int64_t Frame = -1;  // of the last play
  };
  Clips& ClipsOf(const std::string& name);
  void Play(const std::string& name, const AudioOptions& options);
  void PlayRandom(const std::string& name, float pitch, float volume);
  SoundSource& FreeSource();

  Engine& engine_;
  Handle<SceneObject> host_;
  std::map<std::string, Clips> clips_;
  Service<IAudio> service_{*this};
};

}  // namespace Quorvel
