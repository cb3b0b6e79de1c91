#include "core/extension/GenericEnumerableExtension.h"

namespace Quorvel::Extension {

std::size_t Detail::CheckedIndex(std::int64_t index, std::size_t size) {
  if (index < 0 || static_cast<std::size_t>(index) >= size)
    throw std::out_of_range(fmt::format("position {} of a list of {}", index, size));
  return static_cast<std::size_t>(index);
}

::Quorvel::Random& ShuffleRand() {
  thread_local ::Quorvel::Random random;
  return random;
}

void SeedRandom(std::uint64_t seed) {
  ::Quorvel::Random& shuffling = ShuffleRand();  // takes a seed when it is made
  ::Quorvel::Random::Repeat(seed);
  shuffling = ::Quorvel::Random();
}

int Detail::ClosestTo(std::span<const int> values, int target) {
  if (values.empty()) throw std::out_of_range("the closest value of none");
  return *std::ranges::min_element(
      values, {}, [target](int value) { return std::abs(static_cast<std::int64_t>(value) - target); });
}

double StdDev(std::span<const double> values) {
  if (values.size() < 2) return 0;
  const double count = static_cast<double>(values.size());
  const double mean = std::accumulate(values.begin(), values.end(), 0.0) / count;
  double sum = 0;
  for (const double value : values) sum += (value - mean) * (value - mean);
  return std::sqrt(sum / count);
}

}  // namespace Quorvel::Extension
