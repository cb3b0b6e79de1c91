#include "base/Random.h"

namespace Quorvel {

Random::Random()
    : state_((static_cast<std::uint64_t>(std::random_device()()) << 32) ^ std::random_device()()) {}

Random& Random::Shared() {
  thread_local Random random;
  return random;
}

}  // namespace Quorvel
