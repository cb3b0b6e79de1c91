#pragma once

#include "base/Records.h"
#include "sdk/common/Log.h"
#include "sdk/common/Storage.h"

namespace Kelvora {

// Items that outlive the program, the oldest one first. Queues with different ids may share a dictionary:
//
//   StorageDictionary storage = common.Storage("Kelvora.CommonSdk.Collections.StorageQueueCache");
//   StorageQueue<Purchase> purchases(storage, "purchases");
template <class T>
class StorageQueue {
 public:
  StorageQueue(StorageDictionary& storage, std::string queueId)
      : storage_(storage), queueId_(std::move(queueId)) {}

  void Enqueue(const T& data) {
    Quorvel::Json items = Load();
    items.Add(Quorvel::ToJson(data));
    storage_.Set(queueId_, items.Write());
  }
  // Items that can't be read any more are passed over.
  std::optional<T> Dequeue() { return First(true); }
  std::optional<T> Peek() const { return First(false); }
  void Clear() { storage_.Remove(queueId_); }

 private:
  Quorvel::Json Load() const {
    const auto text = storage_.Get(queueId_);
    if (!text) return Quorvel::Json::MakeList();
    auto items = Quorvel::Json::Parse(*text);
    if (items && items->IsList()) return *std::move(items);
    Log().Error("The queue '{}' is damaged and begins anew.", queueId_);
    return Quorvel::Json::MakeList();
  }
  std::optional<T> First(bool isTaken) const {
    Quorvel::Json items = Load();
    auto& list = items.Items();
    std::optional<T> first;
    auto next = list.begin();
    while (next != list.end() && !first) {
      T item{};
      Quorvel::Reading reading;
      if (Quorvel::FromJson(*next++, item, reading) && reading.Problems.empty()) {
        first = std::move(item);
      } else {
        Log().Error("An item of the queue '{}' can't be read.", queueId_);
      }
    }
    if (isTaken && next != list.begin()) {
      list.erase(list.begin(), next);
      storage_.Set(queueId_, items.Write());
    }
    return first;
  }
  static const Logger& Log() {
    static const Logger log("Kelvora.CommonSdk.Collections.StorageQueue");
    return log;
  }

  StorageDictionary& storage_;
  std::string queueId_;
};

}  // namespace Kelvora
