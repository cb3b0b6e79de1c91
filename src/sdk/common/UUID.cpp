#include "sdk/common/UUID.h"

#include <fmt/ranges.h>

#include <bit>
#include <random>

#include "base/Crypto.h"
#include "base/Random.h"

namespace Kelvora {
namespace {

UUID AsVersion4(UUID id) {
  id.Bytes[6] = static_cast<std::uint8_t>((id.Bytes[6] & 0x0f) | 0x40);
  id.Bytes[8] = static_cast<std::uint8_t>((id.Bytes[8] & 0x3f) | 0x80);
  return id;
}

}  // namespace

UUID UUID::Create() {
  UUID id;
  std::ranges::copy(Quorvel::Crypto::RandomBytes(FixedSize), id.Bytes.begin());
  return AsVersion4(id);
}

UUID UUID::CreateQuickly() {
  // Seeds of their own: a line in the log must not change the chance of a run that is repeated.
  const auto seed = [] { return std::uint64_t{std::random_device()()} << 32 | std::random_device()(); };
  thread_local Quorvel::Random high(seed()), low(seed());
  return AsVersion4(std::bit_cast<UUID>(std::array{high(), low()}));
}

std::string UUID::ToString() const { return fmt::format("{:02X}", fmt::join(Bytes, "")); }

std::string UUID::ToGuid() const {
  std::string text = fmt::format("{:02x}", fmt::join(Bytes, ""));
  for (const std::size_t place : {20u, 16u, 12u, 8u}) text.insert(place, 1, '-');
  return text;
}

}  // namespace Kelvora
