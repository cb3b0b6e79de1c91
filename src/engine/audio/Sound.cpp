#include "engine/audio/Sound.h"

#include <sndfile.h>

#include "base/Log.h"
#include "engine/audio/SoundSystem.h"

namespace Quorvel {
namespace {

using File = std::unique_ptr<SNDFILE, int (*)(SNDFILE*)>;

File Open(const std::filesystem::path& path, SF_INFO& info) {
  info = {};
  File file(path.empty() ? nullptr : sf_open(path.c_str(), SFM_READ, &info), sf_close);
  constexpr sf_count_t longest = 48000 * 60 * 20;  // a broken header must not take all memory
  if (file && (info.frames <= 0 || info.frames > longest || info.channels < 1 || info.channels > 2))
    file.reset();
  return file;
}

}  // namespace

const Sound::Facts& Sound::ReadFacts() const {
  if (facts_) return *facts_;
  facts_ = Silence;
  SF_INFO info;
  if (const File file = Open(file_, info)) {
    facts_ = Facts{static_cast<int>(info.frames), info.samplerate};
  } else if (!file_.empty()) {
    Log::Warning("sound {} cannot be read and stays silent", name_);
  }
  return *facts_;
}

Sound::Samples Sound::Decode() const {
  SF_INFO info;
  const File file = Open(file_, info);
  if (!file) return {.Values = std::vector<std::int16_t>(static_cast<std::size_t>(Silence.SampleCount))};
  Samples samples{.ChannelCount = info.channels, .SampleRate = info.samplerate};
  samples.Values.resize(static_cast<std::size_t>(info.frames * info.channels));
  sf_readf_short(file.get(), samples.Values.data(), info.frames);  // what a cut file lacks stays silent
  return samples;
}

ValueType ValueTraits<SoundRef>::Describe() {
  static constexpr CustomAccess access{[](void* value, const Json& json, Reading& reading) {
                                         if (!json.IsText() && !json.IsNull())
                                           reading.Refuse("a sound is given by its name");
                                         *static_cast<SoundRef*>(value) =
                                             Engine::Current().System<SoundSystem>().Get(json.Text());
                                         return true;
                                       },
                                       [](const void* value, const JsonRules&) {
                                         const SoundRef& sound = *static_cast<const SoundRef*>(value);
                                         return sound ? Json(sound->Name()) : Json();
                                       }};
  ValueType type{.Kind = ValueKind::Custom, .Cpp = &typeid(Sound)};
  type.Custom = &access;
  return type;
}

}  // namespace Quorvel
