#pragma once

#include <unistd.h>

#include <filesystem>

#include "sdk/common/Log.h"

namespace Kelvora {

// Keeps what is logged.
struct Lines : LogWriter {
  std::vector<std::string> Texts;
  void Write(const LogInfo& info) override { Texts.push_back(info.MessageText); }
};

// A folder of its own, gone with the test.
struct Folder {
  Folder() { std::filesystem::remove_all(Path); }
  ~Folder() { std::filesystem::remove_all(Path); }
  const std::filesystem::path Path = std::filesystem::temp_directory_path() / fmt::format("sdk-{}", getpid());
};

}  // namespace Kelvora
