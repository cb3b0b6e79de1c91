#pragma once

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "base/Records.h"

namespace Kelvora {

// All entries of `from` into the map. For a key of both, `resolve` makes one value of the old and the new
// one; without it the new one counts.
template <class Map, class Resolve>
void Merge(Map& into, const Map& from, Resolve resolve) {
  for (const auto& [key, value] : from) {
    const auto known = into.find(key);
    if (known == into.end()) {
      into.emplace(key, value);
    } else {
      known->second = resolve(known->second, value);
    }
  }
}
template <class Map>
void Merge(Map& into, const Map& from) {
  Merge(into, from, [](const auto&, const auto& incoming) { return incoming; });
}
// For lists: both, one behind the other.
inline constexpr auto ListMergeResolver = []<class T>(std::vector<T> first, const std::vector<T>& second) {
  first.insert(first.end(), second.begin(), second.end());
  return first;
};

// In pieces of this size, the last one perhaps shorter; with 0 in one piece.
template <class T>
std::vector<std::vector<T>> Partition(const std::vector<T>& list, int chunkSize) {
  std::vector<std::vector<T>> chunks;
  const auto size = static_cast<std::ptrdiff_t>(list.size());
  const std::ptrdiff_t step = chunkSize == 0 ? size : std::abs(std::ptrdiff_t{chunkSize});
  for (std::ptrdiff_t i = 0; i < size; i += std::min(step, size - i))
    chunks.emplace_back(list.begin() + i, list.begin() + i + std::min(step, size - i));
  return chunks;
}

// Values of any listed type as JSON in a map of texts; the type's default for a key that isn't there.
template <class T, class Map>
T GetObject(const Map& map, const std::string& key) {
  const auto found = map.find(key);
  const auto json =
      found == map.end() ? Quorvel::Json() : Quorvel::Json::Parse(found->second).value_or(Quorvel::Json());
  return json.IsNull() ? T() : Quorvel::FromJson<T>(json);
}
template <class Map, class T>
void AddObject(Map& map, const std::string& key, const T& value) {
  map.insert_or_assign(key, Quorvel::ToJson(value).Write());
}

}  // namespace Kelvora
