#pragma once

#include <cstddef>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Quorvel::Gzip {

std::string Compress(std::string_view bytes);
// None for damaged or cut data, and for what would unfold to more than `longest` bytes: a few bytes can
// unfold to gigabytes.
std::optional<std::string> Decompress(std::string_view bytes, std::size_t longest = 256 << 20);

// The same piece by piece, for what is too large for the memory.
class Unpacker {
 public:
  Unpacker(std::function<void(std::string_view)> write, std::size_t longest);
  ~Unpacker();
  Unpacker(const Unpacker&) = delete;
  bool Add(std::string_view bytes);  // false when it is damaged or too long
  bool IsWhole() const;              // the end has come

 private:
  struct State;
  std::unique_ptr<State> state_;
  std::function<void(std::string_view)> write_;
  std::size_t left_;
};

}  // namespace Quorvel::Gzip
