#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "core/CronExpression.h"
#include "core/DateTime.h"

// Dates, timestamps and the countdowns that players read. Timestamps are milliseconds since 1970 in UTC.
namespace Quorvel::Extension {

// --- Timestamps

inline constexpr std::int64_t MinEpochMs = 0;
inline constexpr std::int64_t MaxEpochMs = 253'402'300'799'999;  // stands for "without an end"

constexpr bool IsValidEpochMs(std::int64_t ms) { return ms > MinEpochMs && ms < MaxEpochMs; }

// With asLocal the timestamp counts in the device's wall-clock time. Throws std::out_of_range outside the
// years 1 to 9999: times from outside go through ToValidDateTime.
DateTime ToDateTime(std::int64_t ms, bool asLocal = false);
std::optional<DateTime> ToValidDateTime(std::int64_t ms, bool asLocal = false);

// Of a local moment it counts the digits as they are.
template <class Clock>
constexpr std::int64_t ToUnixMS(MomentOf<Clock> moment) {
  return std::chrono::duration_cast<std::chrono::milliseconds>(moment.time_since_epoch()).count();
}

// --- Dates

// Lowered to a multiple of the step, counted from year 1; unchanged for a step of 0.
template <class Clock>
constexpr MomentOf<Clock> FloorTo(MomentOf<Clock> moment, TimeSpan step) {
  const std::int64_t ticks = ToTicks(moment);
  if (step.count() == 0 || ticks <= 0 || ticks >= MaxTicks) return moment;
  return moment - TimeSpan(ticks % step.count());
}

// The same digits, read as the other kind of time.
constexpr LocalDateTime AsSameLocal(DateTime moment) { return LocalDateTime(moment.time_since_epoch()); }
constexpr DateTime AsSameUtc(LocalDateTime moment) { return DateTime(moment.time_since_epoch()); }

// Parts left out keep their value: SetTime(now, {.Hour = 3}). Throws std::out_of_range for a date that does
// not exist.
struct DateParts {
  std::optional<int> Year, Month, Day, Hour, Minute, Second, Millisecond;
};
DateTime SetTime(DateTime date, const DateParts& parts);
inline LocalDateTime SetTime(LocalDateTime date, const DateParts& parts) {
  return AsSameLocal(SetTime(AsSameUtc(date), parts));
}

// "2024-03-05 07:08:09.5": up to three decimals, and none when there is nothing to say.
std::string ToAnalyticsDateString(DateTime date);
inline std::string ToAnalyticsDateString(LocalDateTime date) {
  return ToAnalyticsDateString(AsSameUtc(date));
}
// "-1.02:03:04.5000000": days and fractions only when there are any.
std::string ToTimeSpanText(TimeSpan timeSpan);
// Throws std::invalid_argument for other texts.
DateTime FromAnalyticsDateString(std::string_view text);

// The last occurrence strictly before the base time. None is logged.
std::optional<DateTime> GetPreviousOccurrence(const CronExpression& expression, DateTime baseTime);

// --- Countdowns

// Whole seconds until the date, from one whole second to the other; negative afterwards.
int GetRemainingTimeDifference(DateTime objectiveDate);
bool IsRemainingTimeElapsed(DateTime objectiveDate);

// Minutes and seconds, "120:00" for two hours; "00:00" once the date has passed.
std::string AsRemainingTimeString(DateTime objectiveDate);

// The two largest units in the player's language.
struct RemainingTimeStyle {
  bool IncludeSeconds = false;           // below an hour as "05:07"
  bool UseJustDaysForDaysHours = false;  // "3 days" in place of days and hours
  bool SimplifyIfPossible = false;       // one unit when the next smaller one is 0
};
std::string AsRemainingTimeString(TimeSpan timeSpan, const RemainingTimeStyle& style = {});

// The largest unit of which there is more than one.
std::string AsWorldTimeString(TimeSpan difference);
std::string AsTimeAgo(std::int64_t timestamp);

// Whether a countdown to dateTime reads differently now than it did at lastTime.
bool IsReadyToUpdateWorldTimeSince(DateTime dateTime, DateTime lastTime);

// --- Amounts

// In thousands, in the player's language: "12K".
std::string AsFormattedNumber(int amount);

}  // namespace Quorvel::Extension
