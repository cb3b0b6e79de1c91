#pragma once

#include <condition_variable>
#include <filesystem>
#include <mutex>
#include <optional>
#include <string>
#include <thread>

#include "base/Json.h"

namespace Quorvel {

// One JSON document on the disk. Writing waits for the disk on a thread of its own, and only the latest state
// counts; the last one is written before the store goes.
class LocalStore {
 public:
  explicit LocalStore(std::filesystem::path file);  // "" keeps nothing
  ~LocalStore();

  Json Content;  // an object
  void Save();

 private:
  void Write();

  const std::filesystem::path file_;
  std::mutex lock_;
  std::condition_variable changed_;
  std::optional<std::string> text_;  // still to be written
  bool ends_ = false;
  std::thread writer_;
};

}  // namespace Quorvel
