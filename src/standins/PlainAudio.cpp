#include "standins/PlainAudio.h"

#include "base/Random.h"
#include "core/types/Sounds.h"
#include "engine/audio/SoundSystem.h"
#include "engine/Engine.h"

namespace Quorvel {
namespace {

Routine StopAfter(Handle<SoundSource> source, double seconds) {
  const double end = source->GetEngine().Time() + seconds;
  while (source && source->GetEngine().Time() < end) co_yield nullptr;
  if (source) source->Stop();
}

}  // namespace

PlainAudio::PlainAudio(Engine& engine) : engine_(engine), host_(engine.CreateObject("Audio")) {
  engine.KeepAcrossScenes(*host_);
}

// One sound of that name, or the numbered takes "Name-1", "Name-2" ...
PlainAudio::Clips& PlainAudio::ClipsOf(const std::string& name) {
  const auto [place, isNew] = clips_.try_emplace(name);
  if (isNew) {
    SoundSystem& sounds = engine_.System<SoundSystem>();
    const auto exists = [&](const std::string& file) {
      return std::filesystem::exists(engine_.Options().Packed / "sounds" / (file + ".wav"));
    };
    for (int take = 1; exists(fmt::format("{}-{}", name, take)); ++take) {
      place->second.All.push_back(sounds.Get(fmt::format("{}-{}", name, take)));
    }
    if (place->second.All.empty()) place->second.All.push_back(sounds.Get(name));
  }
  return place->second;
}

SoundSource& PlainAudio::FreeSource() {
  for (const auto& component : host_->Components()) {
    auto* source = dynamic_cast<SoundSource*>(component.get());
    if (source && !source->IsPlaying()) return *source;
  }
  return host_->Add<SoundSource>();
}

void PlainAudio::Play(const std::string& name, const AudioOptions& options) {
  Clips& clips = ClipsOf(name);
  // Cards that do the same in the same moment sound like one, not louder.
  if (std::exchange(clips.Frame, engine_.FrameCount()) == engine_.FrameCount()) return;
  const int count = static_cast<int>(clips.All.size());
  clips.Last = options.PlayNextIndex ? (clips.Last + 1) % count : std::clamp(options.Index, 0, count - 1);
  SoundSource& source = FreeSource();
  source.SetClip(clips.All[static_cast<std::size_t>(clips.Last)]);
  source.SetPitch(options.Pitch);
  source.SetVolume(options.Volume);
  source.SetLoops(options.LoopDuration != 0);
  source.SetTime(std::max(options.Time, 0.0f));
  source.Play();
  if (options.LoopDuration > 0) source.StartRoutine(StopAfter(source, options.LoopDuration));
}

void PlainAudio::PlayRandom(const std::string& name, float pitch, float volume) {
  const int count = static_cast<int>(ClipsOf(name).All.size());
  Play(name, {.Pitch = pitch, .Index = Random::Shared().Next(count), .Volume = volume});
}

void PlainAudio::PlayAudio(SoundEffectType type, const AudioOptions& options) {
  if (type != SoundEffectType::None) Play(std::string(NameOf(type)), options);
}
void PlainAudio::PlayAudio(FireSoundEffectType type, const AudioOptions& options) {
  Play(std::string(NameOf(type)), options);
}
void PlainAudio::PlayRandomAudio(SoundEffectType type, float pitch, float volume) {
  if (type != SoundEffectType::None) PlayRandom(std::string(NameOf(type)), pitch, volume);
}
void PlainAudio::PlayRandomAudio(FireSoundEffectType type, float pitch, float volume) {
  PlayRandom(std::string(NameOf(type)), pitch, volume);
}
void PlainAudio::ResetIndexOn(SoundEffectType type) { ClipsOf(std::string(NameOf(type))).Last = -1; }

}  // namespace Quorvel
