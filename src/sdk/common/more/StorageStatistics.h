#pragma once

#include <filesystem>

#include "sdk/common/Future.h"

namespace Kelvora {

// What the device's storage can do, seen from the folder of the program's data.
class StorageStatistics {
 public:
  StorageStatistics(std::filesystem::path dataPath, Executor& executor)
      : dataPath_(std::move(dataPath)), executor_(executor) {}

  // In bytes, as of now; 0 when nobody knows.
  std::int64_t Total() const;
  std::int64_t Free() const;
  // Whether reading a file changes the time of its last use. Found out once, which takes a moment.
  Future<bool> AccessTimeSupport();

 private:
  std::filesystem::path dataPath_;
  Executor& executor_;
  std::optional<Future<bool>> accessTimeSupport_;
};

}  // namespace Kelvora
