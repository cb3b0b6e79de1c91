/*
 * Keeps the entries in one vector in the order they were added, and beside it a hash index from
 * each key to its position there. Lookups go through the index, walks through the vector, so both
 * must change together. Change only values through an iterator: a changed key would no longer
 * match the index.
 */
#pragma once

#include <unordered_map>
#include <utility>
#include <vector>

namespace Quorvel {

// A map that walks its entries in the order they were first added. Configuration depends on that order.
// Removing costs a pass over all entries; references last until the next change.
template <class K, class V>
class OrderedMap {
 public:
  using value_type = std::pair<K, V>;
  using iterator = typename std::vector<value_type>::iterator;
  using const_iterator = typename std::vector<value_type>::const_iterator;

  OrderedMap() = default;
  OrderedMap(std::initializer_list<value_type> entries) {
    // A key listed twice keeps its first position and takes the last value.
    for (const value_type& entry : entries) (*this)[entry.first] = entry.second;
  }

  iterator begin() { return entries_.begin(); }
  iterator end() { return entries_.end(); }
  const_iterator begin() const { return entries_.begin(); }
  const_iterator end() const { return entries_.end(); }
  std::size_t size() const { return entries_.size(); }
  bool empty() const { return entries_.empty(); }
  void clear() { entries_.clear(), places_.clear(); }

  V* Find(const K& key) {
    const auto place = places_.find(key);
    return place == places_.end() ? nullptr : &entries_[place->second].second;
  }
  const V* Find(const K& key) const { return const_cast<OrderedMap*>(this)->Find(key); }
  bool Contains(const K& key) const { return places_.contains(key); }

  V& operator[](const K& key) {
    // The size is the position that a new entry is about to get: with two entries in place, a new
    // key gets 2.
    const auto [place, isNew] = places_.try_emplace(key, entries_.size());
    if (isNew) entries_.emplace_back(key, V());
    return entries_[place->second].second;
  }

  bool Remove(const K& key) {
    const auto place = places_.find(key);
    if (place == places_.end()) return false;
    entries_.erase(entries_.begin() + static_cast<std::ptrdiff_t>(place->second));
    // Entries behind the gap have moved down by one, so the positions are numbered afresh.
    places_.clear();
    for (std::size_t i = 0; i < entries_.size(); ++i) places_[entries_[i].first] = i;
    return true;
  }

  friend bool operator==(const OrderedMap& a, const OrderedMap& b) { return a.entries_ == b.entries_; }

 private:
  std::vector<value_type> entries_;
  std::unordered_map<K, std::size_t> places_;
};

}  // namespace Quorvel
