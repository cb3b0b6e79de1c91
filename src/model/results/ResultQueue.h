#pragma once

#include <span>
#include <vector>

#include "model/results/Result.h"

namespace Quorvel {

// First in, first out. Holds references: a record can sit in several queues.
class ResultQueue {
 public:
  void Enqueue(ResultPointer record) { queue_.push_back(std::move(record)); }
  void Enqueue(std::span<const ResultPointer> records) {
    queue_.insert(queue_.end(), records.begin(), records.end());
  }
  std::vector<ResultPointer> DequeueAll() { return std::exchange(queue_, {}); }
  void Clear() { queue_.clear(); }

 private:
  std::vector<ResultPointer> queue_;
};

// Sends every record of a level to the undo queue first, then to the view's, in one order.
class ResultQueueManager {
 public:
  explicit ResultQueueManager(std::shared_ptr<const CardArena> cards) : cards_(std::move(cards)) {}
  void AddQueue(std::shared_ptr<ResultQueue> queue);
  bool IsRead() const { return !queues_.empty(); }  // else a record that costs work needn't be made
  void Add(ResultPointer record);
  void Add(std::span<const ResultPointer> records);  // all to one queue, then all to the next

 private:
  std::shared_ptr<const CardArena> cards_;
  std::vector<std::shared_ptr<ResultQueue>> queues_;
};

}  // namespace Quorvel
