#pragma once

#include <array>
#include <cstdint>
#include <string>

namespace Kelvora {

// Sixteen bytes that name one event, session or installation. The default value is all zeros.
struct UUID {
  static constexpr std::size_t FixedSize = 16;
  std::array<std::uint8_t, FixedSize> Bytes{};

  static UUID Create();          // random, version 4
  static UUID CreateQuickly();   // the same, for what needn't be hard to guess
  std::string ToString() const;  // 32 upper-case digits
  std::string ToGuid() const;    // lower case, in groups of 8-4-4-4-12
  friend bool operator==(const UUID&, const UUID&) = default;
};

}  // namespace Kelvora
