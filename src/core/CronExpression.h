#pragma once

#include <bitset>
#include <expected>
#include <optional>
#include <string>
#include <string_view>

#include "core/DateTime.h"

namespace Quorvel {

// A schedule in UTC: "minute hour day month weekday", or with seconds in front. Each field takes *, numbers,
// ranges, lists and steps ("0,30 9-17/2 * JAN-MAR MON"); 0 and 7 are Sunday. When both day and weekday are
// restricted, either is enough.
class CronExpression {
 public:
  static std::expected<CronExpression, std::string> Parse(std::string_view text);

  // Strictly after the moment; none when the schedule has no further date ("0 0 30 2 *").
  std::optional<DateTime> GetNextOccurrence(DateTime after) const;
  const std::string& ToString() const { return text_; }

 private:
  bool HasDay(std::chrono::sys_days day) const;

  std::string text_;
  std::bitset<60> seconds_, minutes_;
  std::bitset<24> hours_;
  std::bitset<32> days_;
  std::bitset<13> months_;
  std::bitset<8> weekdays_;
  bool anyDay_ = false, anyWeekday_ = false;
};

}  // namespace Quorvel
