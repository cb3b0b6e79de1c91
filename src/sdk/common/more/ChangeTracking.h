#pragma once

#include <algorithm>
#include <stdexcept>

#include "base/Event.h"
#include "base/OrderedMap.h"
#include "sdk/common/JsonForm.h"

// A list and a dictionary that tell when they change. One that is held inside another one, by a shared
// pointer, passes its changes up, so that a tree of them reports at its root. In JSON they are what they
// wrap; reading into one is one change.
namespace Kelvora {

namespace Detail {

template <class T>
Quorvel::Subscription PassOn([[maybe_unused]] const T& item, [[maybe_unused]] Quorvel::Event<>& changed) {
  if constexpr (requires { item->Changed.Subscribe([] {}); }) {
    if (item) return item->Changed.Subscribe([&changed] { changed.Raise(); });
  }
  return {};
}

// Of a shared pointer to one of them: null is none, not an empty one.
template <class T>
struct SharedTrackingTraits {
  static Quorvel::ValueType Describe() {
    static constexpr Quorvel::CustomAccess access{
        [](void* field, const Quorvel::Json& json, Quorvel::Reading& reading) {
          auto read = json.IsNull() ? nullptr : std::make_shared<T>();
          if (read && !read->Read(json, reading)) return false;
          *static_cast<std::shared_ptr<T>*>(field) = std::move(read);
          return true;
        },
        [](const void* field, const Quorvel::JsonRules& rules) {
          const auto& held = *static_cast<const std::shared_ptr<T>*>(field);
          return held ? held->Write(rules) : Quorvel::Json();
        }};
    return CustomType<std::shared_ptr<T>>(access);
  }
};

}  // namespace Detail

template <class T>
class ChangeTrackingList {
 public:
  ChangeTrackingList() = default;
  explicit ChangeTrackingList(std::vector<T> items) { Wrap(std::move(items)); }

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

  bool Read(const Quorvel::Json& json, Quorvel::Reading& reading) {
    std::vector<T> items;
    if (!Quorvel::FromJson(json, items, reading)) return false;
    Wrap(std::move(items));
    return true;
  }
  Quorvel::Json Write(const Quorvel::JsonRules& rules) const { return Quorvel::ToJson(items_, rules); }

 private:
  void Wrap(std::vector<T> items) {
    passed_.clear();
    items_ = std::move(items);
    for (const T& item : items_) passed_.push_back(Detail::PassOn(item, Changed));
    Changed.Raise();
  }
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
  explicit ChangeTrackingDictionary(Map entries) { Wrap(std::move(entries)); }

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

  bool Read(const Quorvel::Json& json, Quorvel::Reading& reading) {
    Map entries;
    if (!Quorvel::FromJson(json, entries, reading)) return false;
    Wrap(std::move(entries));
    return true;
  }
  Quorvel::Json Write(const Quorvel::JsonRules& rules) const { return Quorvel::ToJson(entries_, rules); }

 private:
  void Wrap(Map entries) {
    passed_.clear();
    entries_ = std::move(entries);
    for (const auto& [key, value] : entries_) passed_[key] = Detail::PassOn(value, Changed);
    Changed.Raise();
  }

  Map entries_;
  std::unordered_map<K, Quorvel::Subscription> passed_;
};

}  // namespace Kelvora

template <class T>
struct Quorvel::ValueTraits<Kelvora::ChangeTrackingList<T>>
    : Kelvora::JsonFieldTraits<Kelvora::ChangeTrackingList<T>> {};
template <class T>
struct Quorvel::ValueTraits<std::shared_ptr<Kelvora::ChangeTrackingList<T>>>
    : Kelvora::Detail::SharedTrackingTraits<Kelvora::ChangeTrackingList<T>> {};
template <class K, class V>
struct Quorvel::ValueTraits<Kelvora::ChangeTrackingDictionary<K, V>>
    : Kelvora::JsonFieldTraits<Kelvora::ChangeTrackingDictionary<K, V>> {};
template <class K, class V>
struct Quorvel::ValueTraits<std::shared_ptr<Kelvora::ChangeTrackingDictionary<K, V>>>
    : Kelvora::Detail::SharedTrackingTraits<Kelvora::ChangeTrackingDictionary<K, V>> {};
