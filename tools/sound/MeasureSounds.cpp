// measure_sounds FOLDER: how loud each packed sound is, by itself and through the speaker of a phone.
#include <sndfile.h>

#include <filesystem>

#include "Synth.h"

using namespace Quorvel::SoundTool;

int main(int count, char** arguments) {
  if (count != 2) {
    fmt::print(stderr, "usage: measure_sounds FOLDER\n");
    return 2;
  }
  std::set<std::filesystem::path> files;
  for (const auto& file : std::filesystem::recursive_directory_iterator(arguments[1])) {
    if (file.is_regular_file()) files.insert(file.path());
  }
  fmt::print("{:<40} {:>7} {:>7} {:>7}\n", "", "LUFS", "phone", "seconds");
  for (const std::filesystem::path& file : files) {
    const Sound sound = ReadFile(file);
    const bool isMusic = file.extension() == ".ogg";
    fmt::print("{:<40} {:7.1f} {:7.1f} {:7.2f}\n", file.stem().string(), Loudness(sound, isMusic),
               Loudness(ThroughPhone(sound), isMusic), static_cast<double>(sound.Left.size()) / SampleRate);
  }
}
