#pragma once

#include <cmath>
#include <cstdint>
#include <limits>
#include <stdexcept>
#include <type_traits>
#include <utility>

namespace Kelvora {

enum class DecimalStorageUnits { B, KB, MB, GB, TB };     // powers of 1000
enum class BinaryStorageUnits { B, KiB, MiB, GiB, TiB };  // powers of 1024

// A number of bytes, with the unit in which people read and write it. The unit never changes the number.
template <class U>
struct StorageValue {
  std::uint64_t UnsignedBytes = 0;
  U Units = U::B;

  std::int64_t Bytes() const { return static_cast<std::int64_t>(UnsignedBytes); }
  double Value() const { return As(Units); }
  void SetValue(double value) { UnsignedBytes = From(Units, value); }
  double As(U units) const { return static_cast<double>(UnsignedBytes) / SizeOf(units); }
  // Whole bytes; what is below 0 or beyond 64 bits becomes the nearest number that there is.
  static std::uint64_t From(U units, double value) {
    const double bytes = SizeOf(units) * value;
    if (!(bytes > 0)) return 0;
    return bytes < 0x1p64 ? static_cast<std::uint64_t>(bytes) : std::numeric_limits<std::uint64_t>::max();
  }
  // The number of bytes as another type. Throws std::overflow_error when it doesn't fit.
  template <class T>
  T To() const {
    if constexpr (std::is_integral_v<T> && !std::is_same_v<T, bool>) {
      if (!std::in_range<T>(UnsignedBytes)) throw std::overflow_error("Too many bytes for this type");
    }
    return static_cast<T>(UnsignedBytes);
  }

 private:
  static double SizeOf(U units) {
    return std::pow(std::is_same_v<U, DecimalStorageUnits> ? 1000. : 1024., static_cast<int>(units));
  }
};
using DecimalStorageValue = StorageValue<DecimalStorageUnits>;
using BinaryStorageValue = StorageValue<BinaryStorageUnits>;

}  // namespace Kelvora
