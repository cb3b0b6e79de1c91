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

SoundReader::SoundReader(const Sound& sound) {
  SF_INFO info;
  file_ = Open(sound.file_, info);
  if (!file_) return;
  channelCount_ = info.channels;
  sampleRate_ = info.samplerate;
}

void SoundReader::Seek(int sample) {
  if (file_) sf_seek(file_.get(), sample, SEEK_SET);
}

std::vector<std::int16_t> SoundReader::Read(int count, bool isHeard) {
  std::vector<std::int16_t> samples(static_cast<std::size_t>(count) * channelCount_);
  if (file_ && isHeard) sf_readf_short(file_.get(), samples.data(), count);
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
