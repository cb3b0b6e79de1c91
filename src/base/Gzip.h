#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

namespace Quorvel::Gzip {

std::string Compress(std::string_view bytes);
// None for damaged or cut data, and for what would unfold to more than `longest` bytes: a few bytes can
// unfold to gigabytes.
std::optional<std::string> Decompress(std::string_view bytes, std::size_t longest = 256 << 20);

}  // namespace Quorvel::Gzip
