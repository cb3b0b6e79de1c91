#include "core/types/Ranges.h"

#include <charconv>

#include "base/Types.h"

namespace Quorvel {

RECORD(Range, min, max)
RECORD(FloatRange, min, max)
RECORD(EntryFeesRange, min, max)
RECORD(VersionsRange, min, max)
RECORD(IdRange, ids, negated)

bool Range::IsInRange(int x) const { return (!min || x >= *min) && (!max || x <= *max); }

bool FloatRange::IsInRange(float x) const {
  constexpr float Largest = std::numeric_limits<float>::max();
  return min.value_or(-Largest) <= x && x <= max.value_or(Largest);
}

bool EntryFeesRange::IsInRange(float x) const {
  const auto low = static_cast<float>(min.value_or(std::numeric_limits<int>::min()));
  const auto high = static_cast<float>(max.value_or(std::numeric_limits<int>::max()));
  return x <= high && (low == high || low <= x);
}

std::optional<Version> Version::Parse(std::string_view text) {
  Version version;
  const char* at = text.data();
  const char* const end = at + text.size();
  int count = 0;
  for (; count < 4; ++count) {
    const auto [next, error] = std::from_chars(at, end, version.Parts[count]);
    if (error != std::errc() || *at == '-') return std::nullopt;
    at = next;
    if (at == end) break;
    if (*at++ != '.') return std::nullopt;
  }
  return at == end && count >= 1 && count < 4 ? std::optional(version) : std::nullopt;
}

bool VersionsRange::IsInRange(const Version& version) const {
  const auto low = Version::Parse(min.empty() ? "0.0.0" : min);
  const auto high = Version::Parse(max.empty() ? "10000.0.0" : max);
  return low && high && *low <= version && version <= *high;
}

bool IdRange::Matches(bool caseSensitive, std::span<const std::string> others) const {
  const auto sameLetter = [](unsigned char a, unsigned char b) { return std::tolower(a) == std::tolower(b); };
  const bool isCommon = std::ranges::any_of(ids, [&](const std::string& id) {
    return std::ranges::any_of(others, [&](const std::string& other) {
      return caseSensitive ? id == other : std::ranges::equal(id, other, sameLetter);
    });
  });
  return isCommon != negated;
}

}  // namespace Quorvel
