#include "base/Random.h"

namespace Quorvel {
namespace {

// Gives all unseeded generators of a thread their seeds: asking the system for each one costs too much.
std::uint64_t& SeedSource() {
  thread_local std::uint64_t source =
      (static_cast<std::uint64_t>(std::random_device()()) << 32) ^ std::random_device()();
  return source;
}

std::uint64_t NextSeed() {
  Random random(SeedSource());
  return SeedSource() = random();
}

}  // namespace

Random::Random() : state_(NextSeed()) {}

Random& Random::Shared() {
  thread_local Random random;
  return random;
}

void Random::Repeat(std::uint64_t seed) {
  Random& shared = Shared();  // takes a seed when it is made
  SeedSource() = seed;
  shared = Random();
}

}  // namespace Quorvel
