#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "base/Types.h"

struct sf_private_tag;  // an open file of libsndfile

namespace Quorvel {

// One recorded sound or piece of music. Cheap to hold: its file is read when somebody plays it or asks for
// its length. A missing or broken file is a short silence, reported once.
class Sound {
 public:
  // Without a file: the silence.
  Sound(std::string name, std::filesystem::path file) : name_(std::move(name)), file_(std::move(file)) {}

  const std::string& Name() const { return name_; }
  bool IsMissing() const { return file_.empty(); }
  int SampleCount() const { return ReadFacts().SampleCount; }  // of each channel
  int SampleRate() const { return ReadFacts().SampleRate; }
  double Length() const { return static_cast<double>(SampleCount()) / SampleRate(); }  // seconds

 private:
  friend class SoundReader;
  struct Facts {
    int SampleCount, SampleRate;
  };
  static constexpr Facts Silence{4800, 48000};
  const Facts& ReadFacts() const;

  std::string name_;
  std::filesystem::path file_;
  mutable std::optional<Facts> facts_;
};

// Decodes a sound, some of it at a time.
class SoundReader {
 public:
  explicit SoundReader(const Sound& sound);
  int ChannelCount() const { return channelCount_; }
  int SampleRate() const { return sampleRate_; }
  void Seek(int sample);
  // The channels take turns. What a cut file lacks stays silent, and so does all that isn't `heard`.
  std::vector<std::int16_t> Read(int count, bool isHeard = true);

 private:
  std::shared_ptr<sf_private_tag> file_;
  int channelCount_ = 1, sampleRate_ = 48000;
};

// In documents the sound's name: "cards/flip". Null and "" are none.
using SoundRef = std::shared_ptr<const Sound>;

template <>
struct ValueTraits<SoundRef> {
  static ValueType Describe();
};

}  // namespace Quorvel
