#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Ranges as the configuration writes them. Both bounds belong to the range, and an absent one lets everything
// pass on its side.
namespace Quorvel {

template <class T>
struct RangeBase {
  std::optional<T> min, max;
};

struct Range : RangeBase<int> {
  bool IsInRange(int x) const;
};

struct FloatRange : RangeBase<float> {
  bool IsInRange(float x) const;  // never for what is not finite
};

// How many entry fees a player holds. Equal bounds mean "at most".
struct EntryFeesRange : RangeBase<int> {
  bool IsInRange(float x) const;
};

// Two to four numbers with dots between them. A number that a version lacks counts as less than 0.
struct Version {
  int Parts[4] = {0, 0, -1, -1};
  static std::optional<Version> Parse(std::string_view text);
  friend auto operator<=>(const Version&, const Version&) = default;
};

struct VersionsRange {
  std::string min, max;  // empty lets everything pass; a text that is no version lets nothing pass
  bool IsInRange(const Version& version) const;
};

// A list of ids, or with `negated` all ids but these.
struct IdRange {
  std::vector<std::string> ids;
  bool negated = false;
  bool Matches(bool caseSensitive, std::span<const std::string> others) const;
};

}  // namespace Quorvel
