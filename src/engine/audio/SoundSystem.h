#pragma once

#include <future>
#include <set>
#include <span>

#include "engine/audio/Sound.h"
#include "engine/Engine.h"

namespace Quorvel {

class SoundSource;
class SoundSystem;

// What a source sounds through. While a ducking effect sounds, the music steps back.
enum class SoundGroup { Music, Effects, DuckingEffects };

// A short sound in the device. Shared by the sources that play it.
class SoundBuffer {
 public:
  SoundBuffer(SoundSystem& system, const Sound& sound);
  ~SoundBuffer();
  SoundBuffer(const SoundBuffer&) = delete;
  unsigned Id() const { return id_; }

 private:
  SoundSystem& system_;
  unsigned id_ = 0;
};

// All that sounds. Begins with a device that nobody hears: it renders as much sound as each step lasts, so
// positions and ends are exact in tests, and a machine without a sound card plays on all the same.
class SoundSystem final : public EngineSystem {
 public:
  static constexpr Phase RunsIn = Phase::Sound;
  static constexpr int SampleRate = 48000;
  explicit SoundSystem(Engine& engine);
  ~SoundSystem() override;

  // Goes on with all sounds on the system's device. False when there is none; nothing changes then. When the
  // device goes away later, all plays on silently until it is back.
  bool OpenSpeakers();

  // None for "". A sound that the build did not make is a short silence, reported once.
  SoundRef Get(const std::string& name);
  std::set<std::string> Names() const;  // of all that the build made

  // The mixer's volumes in decibels, 0 at first: "Master", "Music" and "SFX" (both groups of effects). -80 is
  // silence. False for another name.
  bool SetVolume(std::string_view parameter, float decibels);
  float Volume(std::string_view parameter) const;

  // Gets what the silent device rendered in each step: both channels in turns.
  std::function<void(std::span<const float>)> OnRendered;

  void Step(double deltaTime) override;
  std::size_t PlayingCount() const { return playing_.size(); }

 private:
  friend class SoundSource;
  friend class SoundBuffer;

  // Music that nobody hears isn't decoded: only its length counts.
  bool IsHeard() const { return !isSilent_ || hasListener_; }
  float GroupGain(SoundGroup group) const;
  std::shared_ptr<SoundBuffer> Buffer(const SoundRef& sound);
  void MakeCurrent() const;
  bool OpenSilent();
  bool PlayOn(void* speakers);
  void Close();
  template <class Open>
  bool MoveTo(Open&& open);
  void Duck(double deltaTime);
  bool MayWait() const;
  void CatchUp();  // the silent device renders what is due

  Engine& engine_;
  void* device_ = nullptr;
  void* context_ = nullptr;
  bool isSilent_ = true;
  bool hasListener_ = false;              // OnRendered was there once
  std::optional<double> untilLookedFor_;  // seconds, while the speakers are gone
  std::future<void*> speakers_;           // a sound server that hangs keeps who looks for them, not the game
  double unrendered_ = 0;                 // samples that are due on the silent device
  std::array<float, 3> volumes_{};        // in the order of their names in the .cpp
  float musicLevel_ = 1;                  // below 1 while it is ducked
  std::unordered_map<std::string, SoundRef> sounds_;
  std::unordered_map<const Sound*, std::shared_ptr<SoundBuffer>> buffers_;
  std::vector<SoundSource*> playing_;
};

}  // namespace Quorvel
