#pragma once

#include <algorithm>
#include <stdexcept>

#include "base/Event.h"
#include "base/OrderedMap.h"

// A list and a dictionary that tell when they change. One that is held inside another one, by a shared
// pointer, passes its changes up, so that a tree of them reports at its root.
namespace Kelvora {

namespace Detail {

template <class T>
Quorvel::Subscription PassOn([[maybe_unused]] const T& item, [[maybe_unused]] Quorvel::Event<>& changed) {
  if constexpr (requires { item->Changed.Subscribe([] {}); }) {
    if (item) return item->Changed.Subscribe([&changed] { changed.Raise(); });
  }
  return {};
}

}  // namespace Detail

template <class T>
class ChangeTrackingList {
 public:
  ChangeTrackingList() = default;
  explicit ChangeTrackingList(std::vector<T> items) : items_(std::move(items)) {
    for (const T& item : items_) passed_.push_back(Detail::PassOn(item, Changed));
  }

  Quorvel::Event<> Changed;  // after each change, even where nothing was found to be removed

  const std::vector<T>& Wrapped() const { return items_; }
  void Add(T item) { Insert(items_.size(), std::move(item)); }
  void Insert(std::size_t index, T item) {
    if (index > items_.size()) throw std::out_of_range("no such place in the list");
    passed_.insert(At(passed_, index), Detail::PassOn(item, Changed));
    items_.insert(At(items_, index), std::move(item));
    Changed.Raise();
  }
  void Set(std::size_t index, T item) {
    items_.at(index) = std::move(item);
    passed_[index] = Detail::PassOn(items_[index], Changed);
    Changed.Raise();
  }
  void RemoveAt(std::size_t index) {
    if (index >= items_.size()) throw std::out_of_range("no such place in the list");
    passed_.erase(At(passed_, index));
    items_.erase(At(items_, index));
    Changed.Raise();
  }
  bool Remove(const T& item) {
    const auto found = std::ranges::find(items_, item);
    if (found == items_.end()) return Changed.Raise(), false;
    RemoveAt(static_cast<std::size_t>(found - items_.begin()));
    return true;
  }
  void Clear() {
    passed_.clear();
    items_.clear();
    Changed.Raise();
  }

 private:
  template <class L>
  static auto At(L& list, std::size_t index) {
    return list.begin() + static_cast<std::ptrdiff_t>(index);
  }

  std::vector<T> items_;
  std::vector<Quorvel::Subscription> passed_;  // one for each item
};

template <class K, class V>
class ChangeTrackingDictionary {
 public:
  using Map = Quorvel::OrderedMap<K, V>;

  ChangeTrackingDictionary() = default;
  explicit ChangeTrackingDictionary(Map entries) : entries_(std::move(entries)) {
    for (const auto& [key, value] : entries_) passed_[key] = Detail::PassOn(value, Changed);
  }

  Quorvel::Event<> Changed;

  const Map& Wrapped() const { return entries_; }
  // Refuses a key that is there.
  void Add(const K& key, V value) {
    if (entries_.Contains(key)) throw std::invalid_argument("The key is there already.");
    Set(key, std::move(value));
  }
  void Set(const K& key, V value) {
    passed_[key] = Detail::PassOn(value, Changed);
    entries_[key] = std::move(value);
    Changed.Raise();
  }
  bool Remove(const K& key) {
    if (!entries_.Contains(key)) return false;
    passed_.erase(key);
    entries_.Remove(key);
    Changed.Raise();
    return true;
  }
  void Clear() {
    passed_.clear();
    entries_.clear();
    Changed.Raise();
  }

 private:
  Map entries_;
  std::unordered_map<K, Quorvel::Subscription> passed_;
};

}  // namespace Kelvora
