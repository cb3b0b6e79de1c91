#pragma once

#include <optional>
#include <ranges>
#include <vector>

#include "base/Random.h"
#include "core/Assert.h"
#include "core/extension/EnumUtil.h"

// Small helpers for every kind of list. A position outside the list, or an empty list where an item is asked
// for, throws std::out_of_range before anything changes. A generator is whatever has Next(low, high).
namespace Quorvel::Extension {

template <class G>
concept Generator = requires(G& generator) {
  { generator.Next(0, 1) } -> std::convertible_to<int>;
};
template <class L>
concept ListLike = requires(L& list) { list[std::size_t{0}], list.size(); };
template <class L>
using ItemOf = std::remove_cvref_t<std::ranges::range_value_t<L>>;

namespace Detail {
std::size_t CheckedIndex(std::int64_t index, std::size_t size);
int ClosestTo(std::span<const int> values, int target);

// Calls an action that takes the item, or the item and its index.
template <class A, class T>
void CallWithIndex(A& action, T&& item, int index) {
  if constexpr (std::is_invocable_v<A&, T, int>) {
    action(std::forward<T>(item), index);
  } else {
    action(std::forward<T>(item));
  }
}
}  // namespace Detail

// --- Iteration. The action takes the item, or the item and its index (For: the index first, or alone).

template <std::ranges::input_range R, class A>
R&& Foreach(R&& items, A&& action) {
  int index = 0;
  for (auto&& item : items) Detail::CallWithIndex(action, std::forward<decltype(item)>(item), index++);
  return std::forward<R>(items);
}

// Over all members of an enumeration.
template <class E, class A>
  requires std::is_enum_v<E>
std::vector<E> Foreach(A&& action) {
  return Foreach(GetValues<E>(), action);
}

template <std::ranges::input_range R, class A>
R&& For(R&& items, A&& action) {
  int index = 0;
  for (auto&& item : items) {
    if constexpr (std::is_invocable_v<A&, int, decltype(item)>) {
      action(index++, std::forward<decltype(item)>(item));
    } else {
      action(index++);
    }
  }
  return std::forward<R>(items);
}

// --- Tests

template <class C>
bool IsEmpty(const C& collection) {
  return std::ranges::empty(collection);
}

// Takes a collection, or an optional or pointer to one.
template <class C>
bool IsNullOrEmpty(const C& collection) {
  if constexpr (std::ranges::range<const C>) {
    return std::ranges::empty(collection);
  } else {
    return !collection || std::ranges::empty(*collection);
  }
}

template <class L>
bool InBounds(const L& list, int i) {
  return i >= 0 && static_cast<std::size_t>(i) < std::size(list);
}

template <class L>
int LastIndex(const L& list) {
  return static_cast<int>(std::size(list)) - 1;
}

// --- Searching

// -1 when no item is equal.
template <std::ranges::input_range R, class T>
int IndexOf(const R& list, const T& item) {
  int index = 0;
  for (const auto& candidate : list) {
    if (candidate == item) return index;
    ++index;
  }
  return -1;
}

// Of equally near values the first one.
template <std::ranges::input_range R>
int GetClosestTo(const R& values, int target) {
  const std::vector<int> all(std::ranges::begin(values), std::ranges::end(values));
  return Detail::ClosestTo(all, target);
}

// The position of the item whose selected value is nearest to the target; -1 for an empty list. With a side
// only values at or above the target count (true) or below it (false), unless there is none on that side.
template <std::ranges::input_range R, class S>
int NearestIndexTo(const R& items, const S& selector, int target, std::optional<bool> greaterOrEqual = {}) {
  std::vector<int> values;
  for (const auto& item : items) values.push_back(selector(item));
  if (values.empty()) return -1;
  std::vector<int> candidates;
  for (const int value : values) {
    if (!greaterOrEqual || (value >= target) == *greaterOrEqual) candidates.push_back(value);
  }
  return IndexOf(values, Detail::ClosestTo(candidates.empty() ? values : candidates, target));
}

// --- Random choice

// The generator that code without one of its own shares; one for each thread.
inline ::Quorvel::Random& Rand() { return ::Quorvel::Random::Shared(); }
// The one for shuffled copies, which Rand must not notice.
::Quorvel::Random& ShuffleRand();
// From here on both, and new generators without a seed of their own, repeat on this thread.
void SeedRandom(std::uint64_t seed);

template <ListLike L, Generator G>
ItemOf<L> RandomElement(const L& list, G& random) {
  return list[Detail::CheckedIndex(random.Next(0, static_cast<int>(list.size())), list.size())];
}
template <ListLike L>
ItemOf<L> RandomElement(const L& list) {
  ::Quorvel::Random random;
  return RandomElement(list, random);
}

template <ListLike L, Generator G>
ItemOf<L> Random(const L& list, G& random) {
  Assert::IsFalse(IsEmpty(list), "list.IsNullOrEmpty_NewImplementation()");
  return RandomElement(list, random);
}
template <ListLike L>
ItemOf<L> Random(const L& list) {
  return Random(list, Rand());
}

// Removes the first item equal to the one it picked.
template <ListLike L, Generator G>
ItemOf<L> TakeRandom(L& list, G& random) {
  Assert::IsFalse(IsEmpty(list), "list.IsNullOrEmpty()");
  ItemOf<L> picked = Random(list, random);
  list.erase(std::ranges::find(list, picked));
  return picked;
}
template <ListLike L>
ItemOf<L> TakeRandom(L& list) {
  return TakeRandom(list, Rand());
}

// In place, from the end of the list, with size - 1 draws.
template <ListLike L, Generator G>
L& Shuffle(L& list, G& random) {
  for (std::size_t n = list.size(); n > 1; --n) {
    const auto k = static_cast<std::size_t>(random.Next(0, static_cast<int>(n)));
    std::swap(list[k], list[n - 1]);
  }
  return list;
}
template <ListLike L>
L& Shuffle(L& list) {
  return Shuffle(list, Rand());
}
// Equal lists and seeds give equal orders.
template <ListLike L>
L& Shuffle(L& list, int seed) {
  ::Quorvel::Random random(static_cast<std::uint64_t>(seed));
  return Shuffle(list, random);
}

// A shuffled copy. Draws nothing from the shared generator.
template <std::ranges::input_range R>
std::vector<ItemOf<R>> ToShuffledList(const R& items) {
  std::vector<ItemOf<R>> copy(std::ranges::begin(items), std::ranges::end(items));
  return Shuffle(copy, ShuffleRand());
}
template <std::ranges::input_range R>
std::vector<ItemOf<R>> ToShuffledArray(const R& items) {
  return ToShuffledList(items);
}

// --- Maps

// Adds the other map's counts to this one's. The other may be absent.
template <class M>
M& AddItems(M& self, const M* other) {
  if (!other) return self;
  for (const auto& [key, count] : *other) {
    auto& sum = self[key];
    sum = static_cast<int>(static_cast<unsigned>(sum) + static_cast<unsigned>(count));
  }
  return self;
}
template <class M>
M& AddItems(M& self, const M& other) {
  return AddItems(self, &other);
}

// --- Statistics

// Of the whole population, not of a sample; 0 for fewer than two values.
double StdDev(std::span<const double> values);

}  // namespace Quorvel::Extension
