#pragma once

#include <list>
#include <unordered_map>

#include "base/Clock.h"
#include "base/Event.h"
#include "sdk/common/Executor.h"
#include "sdk/common/Log.h"

namespace Kelvora {

// Values by key, with limits on their number, bytes and age. Limits are kept from time to time: with every
// so many calls, and on the executor, if there is one. Until then an old entry is still found. The entries
// that were put longest ago go first; reading one doesn't renew it.
//
//   MemoryCache<std::string, Picture> pictures(&executor);
//   pictures.MaxSize = 50;
//   pictures.ValueProvider = [](const std::string& path) { return Load(path); };
template <class Key, class Value>
class MemoryCache {
 public:
  struct Entry {
    Key EntryKey;
    Value EntryValue;
    std::int64_t Expiration;  // UTC milliseconds; still good in that very moment
    std::uint64_t Bytes;
  };

  explicit MemoryCache(Executor* executor = nullptr) : executor_(executor) { StartPruneJob(); }
  ~MemoryCache() { Dispose(); }
  MemoryCache(const MemoryCache&) = delete;

  int MaxSize = 0;                                        // entries; 0: no limit
  std::uint64_t MaxBytes = 0;                             // 0: no limit
  int PruneEvery = 50;                                    // calls
  std::optional<std::int64_t> MaxAge;                     // milliseconds, for what is put from now on
  std::function<Value(const Key&)> ValueProvider;         // makes what Get doesn't find
  std::function<std::uint64_t(const Value&)> ValueSizer;  // none: MaxBytes isn't kept
  Quorvel::Event<const std::vector<Key>&> OnKeysDeleted;  // when the change is complete

  void Put(const Key& key, Value value) {
    const std::uint64_t bytes = ValueSizer ? ValueSizer(value) : 0;
    const std::int64_t expiration = MaxAge ? Quorvel::Clock::UtcNow() + *MaxAge : never;
    if (const auto known = places_.find(key); known != places_.end()) {
      Entry& entry = *known->second;
      bytes_ -= entry.Bytes;
      entry.EntryValue = std::move(value);
      entry.Expiration = expiration;
      entry.Bytes = bytes;
      entries_.splice(entries_.end(), entries_, known->second);
    } else {
      places_[key] = entries_.insert(entries_.end(), Entry{key, std::move(value), expiration, bytes});
    }
    bytes_ += bytes;
    CountCall();
  }
  // What the provider makes of an unknown key, else a default value.
  Value Get(const Key& key) {
    if (auto known = TryGetValue(key)) return *std::move(known);
    if (!ValueProvider) return Value();
    Value made = ValueProvider(key);
    Put(key, made);
    return made;
  }
  std::optional<Value> TryGetValue(const Key& key) {
    if (!ContainsKey(key)) return std::nullopt;
    return places_.at(key)->EntryValue;
  }
  bool ContainsKey(const Key& key) {
    if (MaxAge) CountCall();
    return places_.contains(key);
  }
  std::size_t Count() { return Entries().size(); }
  // The one that was put longest ago comes first.
  const std::list<Entry>& Entries() {
    CountCall();
    return entries_;
  }
  std::uint64_t Bytes() const { return bytes_; }

  void Invalidate(const Key& key) {
    const auto known = places_.find(key);
    if (known == places_.end()) return;
    const std::vector deleted{key};  // the caller's key may be that of the entry
    Drop(known->second);
    OnKeysDeleted.Raise(deleted);
  }
  void InvalidateAll() {
    std::vector<Key> deleted;
    for (const Entry& entry : entries_) deleted.push_back(entry.EntryKey);
    places_.clear();
    entries_.clear();
    bytes_ = 0;
    OnKeysDeleted.Raise(deleted);
  }

  void Prune() {
    static const Logger log("Kelvora.CommonSdk.Collections.MemoryCache");
    calls_ = 0;
    log.Debug("Cache prune starting with {} elements.", entries_.size());
    std::vector<Key> deleted;
    const std::int64_t now = Quorvel::Clock::UtcNow();
    while (!entries_.empty() &&
           (entries_.front().Expiration < now || (MaxSize > 0 && std::ssize(entries_) > MaxSize) ||
            (MaxBytes > 0 && bytes_ > MaxBytes))) {
      deleted.push_back(entries_.front().EntryKey);
      Drop(entries_.begin());
    }
    log.Debug("Cache prune completed with {} elements.", entries_.size());
    if (!deleted.empty()) OnKeysDeleted.Raise(deleted);
  }
  // Milliseconds from one pass on the executor to the next, and from any other full pass.
  void SetPruneFrequency(std::int64_t milliseconds) {
    pruneFrequency_ = milliseconds;
    StartPruneJob();
  }
  // Ends the passes on the executor; all else goes on.
  void Dispose() {
    executor_ = nullptr;
    if (const auto stop = std::exchange(stopPruning_, nullptr)) stop();
  }

 private:
  using List = std::list<Entry>;
  static constexpr std::int64_t never = std::numeric_limits<std::int64_t>::max();

  void CountCall() {
    if (++calls_ < PruneEvery) return;
    StartPruneJob();
    Prune();
  }
  void StartPruneJob() {
    if (!executor_) return;
    if (stopPruning_) stopPruning_();
    stopPruning_ = executor_->PostAfter(pruneFrequency_, [this] {
      StartPruneJob();
      Prune();
    });
  }
  void Drop(typename List::iterator entry) {
    bytes_ -= entry->Bytes;
    places_.erase(entry->EntryKey);
    entries_.erase(entry);
  }

  Executor* executor_;
  std::int64_t pruneFrequency_ = 300'000;
  std::function<void()> stopPruning_;
  List entries_;
  std::unordered_map<Key, typename List::iterator> places_;
  std::uint64_t bytes_ = 0;
  int calls_ = 0;
};

}  // namespace Kelvora
