#pragma once

#include <cstdint>
#include <string_view>

namespace Quorvel {

// Numbers events over all runs, so that none comes twice. While the game runs, its preferences hold a number
// that is still far ahead: a run that is ended by force leaves a gap.
class EventNumber {
 public:
  explicit EventNumber(std::string_view key) : key_(key) {}
  void Load();
  std::int64_t Next() const { return next_; }
  std::int64_t Take();
  void CloseGap();  // before the preferences are saved for what may be the last time

 private:
  void Store(std::int64_t number);

  std::string_view key_;
  std::int64_t next_ = 0, stored_ = 0;
};

}  // namespace Quorvel
