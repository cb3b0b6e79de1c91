#pragma once

#include "core/extension/GenericEnumerableExtension.h"

// Further ways to take from lists, to reorder and to fill them.
namespace Quorvel::Extension {

// --- Taking, reordering, filling

template <ListLike L>
ItemOf<L> TakeAndRemove(L& list, int index) {
  const std::size_t place = Detail::CheckedIndex(index, list.size());
  ItemOf<L> item = std::move(list[place]);
  list.erase(list.begin() + static_cast<std::ptrdiff_t>(place));
  return item;
}

template <ListLike L>
ItemOf<L> TakeFirst(L& list) {
  return TakeAndRemove(list, 0);
}

template <ListLike L>
L& Swap(L& list, int i, int j) {
  const std::size_t first = Detail::CheckedIndex(i, list.size());
  const std::size_t second = Detail::CheckedIndex(j, list.size());
  std::swap(list[first], list[second]);
  return list;
}

// The ends count as neighbours: the first item moves up to the last place, the last one down to the first.
template <ListLike L>
void MoveElementUp(L& list, int elementIndex) {
  Swap(list, elementIndex, elementIndex == 0 ? LastIndex(list) : elementIndex - 1);
}
template <ListLike L>
void MoveElementDown(L& list, int elementIndex) {
  Swap(list, elementIndex, elementIndex == LastIndex(list) ? 0 : elementIndex + 1);
}

// Turns the whole list by one place: forward makes [a, b, c] to [c, a, b], else to [b, c, a].
template <ListLike L>
L& Shift(L& list, bool forward) {
  Detail::CheckedIndex(0, list.size());
  std::rotate(list.begin(), forward ? list.end() - 1 : list.begin() + 1, list.end());
  return list;
}

template <ListLike L>
void SetToDefault(L& list) {
  for (auto& item : list) item = ItemOf<L>();
}

// --- Adding and removing

template <ListLike L, class T>
bool AddIfNotExists(L& list, const T& value) {
  if (IndexOf(list, value) >= 0) return false;
  list.push_back(value);
  return true;
}

template <ListLike L, std::ranges::input_range R>
void AddMultiple(L& list, const R& items) {
  // `items` may be the list itself.
  const std::vector<ItemOf<L>> copy(std::ranges::begin(items), std::ranges::end(items));
  list.insert(list.end(), copy.begin(), copy.end());
}

// Removes the first equal item for each given one, so one given twice removes up to two.
template <ListLike L, std::ranges::input_range R>
void BatchRemove(L& list, const R& items) {
  // `items` may be the list itself.
  const std::vector<ItemOf<L>> copy(std::ranges::begin(items), std::ranges::end(items));
  for (const auto& item : copy) {
    const auto found = std::ranges::find(list, item);
    if (found != list.end()) list.erase(found);
  }
}

// Limits a list to its newest items.
template <class L, class T>
void LimitedFifoPush(L& list, int sizeLimit, const T& added) {
  if constexpr (std::is_convertible_v<const T&, ItemOf<L>>) {
    list.push_back(added);
  } else {
    list.insert(list.end(), std::ranges::begin(added), std::ranges::end(added));
  }
  const std::size_t limit = static_cast<std::size_t>(std::max(sizeLimit, 0));
  if (list.size() > limit)
    list.erase(list.begin(), std::next(list.begin(), static_cast<std::ptrdiff_t>(list.size() - limit)));
}

// Appends to the list under the key, which is made when it is missing.
template <class M, class K, class V>
M& SumItems(M& self, const K& key, const V& value) {
  self[key].push_back(value);
  return self;
}

}  // namespace Quorvel::Extension
