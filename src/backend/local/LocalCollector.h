#pragma once

#include <optional>
#include <string>

#include "base/Event.h"
#include "base/WebInProcess.h"

namespace Quorvel {

// An event as it arrived: its kind ("RoundStart") and its bytes, which Kelvora::Avro::Decode reads.
struct CollectedEvent {
  std::string Name;
  int SchemaId = 0;
  std::string Bytes;
};

// Answers for the maker's collector of analytics events, which nobody operates for this game. It reads every
// box and keeps nothing.
class LocalCollector {
 public:
  explicit LocalCollector(WebInProcess& web);
  Event<const CollectedEvent&> OnEvent;
  std::optional<int> Trouble;  // the status with which it refuses all boxes, for tests

 private:
  int Take(const std::string& box);  // the status of the answer
};

}  // namespace Quorvel
