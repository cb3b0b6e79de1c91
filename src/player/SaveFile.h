#pragma once

#include <atomic>
#include <expected>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>

#include "base/Json.h"

// The format of save files and checkpoints, and the one thread that writes them. Knows nothing of the player.
//
// {"Content": B} holds the encrypted text {"gzip": Z}, which holds one compressed JSON object. B and Z are
// Base64.
namespace Quorvel::SaveFile {

std::expected<std::string, std::string> Pack(const Json& state);
std::expected<Json, std::string> Unpack(std::string_view content);

// The copy that each save of a file leaves beside it: the state one save earlier.
std::filesystem::path PreviousOf(const std::filesystem::path& path);

// One save on its way to the disk. The main thread asks it; the worker ends it, exactly once.
class Write {
 public:
  bool IsDone() const { return state_ != State::Running; }
  bool Wait() const;  // until it is done; whether it succeeded
  // Once it is done: what went wrong, or "".
  const std::string& Error() const { return error_; }

 private:
  friend class Writer;
  enum class State { Running, Succeeded, Failed };
  void End(std::string error);

  std::atomic<State> state_ = State::Running;
  std::string error_;
};

// Writes and flushes on a thread of its own, in the order of the calls. Never leaves the file itself missing
// or half written, whenever the process ends. With keepsPrevious the file that stood there stays as
// PreviousOf.
std::shared_ptr<Write> WriteLater(std::filesystem::path path, std::string content, bool keepsPrevious);

// Waits until everything asked for so far has been written or has failed.
void WaitForWrites();

}  // namespace Quorvel::SaveFile
