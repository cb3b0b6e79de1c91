#include "core/CronExpression.h"

#include "base/Text.h"

namespace Quorvel {
namespace {

constexpr std::array<std::string_view, 12> monthNames{"JAN", "FEB", "MAR", "APR", "MAY", "JUN",
                                                      "JUL", "AUG", "SEP", "OCT", "NOV", "DEC"};
constexpr std::array<std::string_view, 7> dayNames{"SUN", "MON", "TUE", "WED", "THU", "FRI", "SAT"};

std::vector<std::string_view> Split(std::string_view text, char separator) {
  std::vector<std::string_view> parts;
  while (true) {
    const std::size_t end = std::min(text.find(separator), text.size());
    parts.push_back(text.substr(0, end));
    if (end == text.size()) return parts;
    text.remove_prefix(end + 1);
  }
}

std::optional<int> Number(std::string_view text, std::span<const std::string_view> names, int firstName) {
  const auto name = std::ranges::find_if(
      names, [&](std::string_view one) { return std::ranges::equal(one, text, {}, {}, ::toupper); });
  if (name != names.end()) return static_cast<int>(name - names.begin()) + firstName;
  return ToNumber<int>(text);
}

template <std::size_t N>
bool ReadField(std::string_view text, int low, int high, std::bitset<N>& set,
               std::span<const std::string_view> names = {}) {
  for (const std::string_view part : Split(text, ',')) {
    const std::size_t slash = std::min(part.find('/'), part.size());
    const std::string_view range = part.substr(0, slash);
    int step = 1;
    if (slash < part.size()) step = Number(part.substr(slash + 1), {}, 0).value_or(0);
    int from = low, to = high;
    if (range != "*" && range != "?") {
      const std::size_t dash = std::min(range.find('-'), range.size());
      from = Number(range.substr(0, dash), names, low).value_or(-1);
      if (dash < range.size()) {
        to = Number(range.substr(dash + 1), names, low).value_or(-1);
        if (high == 7 && to == 0 && from > 0) to = 7;  // up to Sunday
      } else if (slash == part.size()) {
        to = from;
      }
    }
    if (step < 1 || from < low || to > high || from > to) return false;
    step = std::min(step, high + 1);
    for (int value = from; value <= to; value += step) set.set(static_cast<std::size_t>(value));
  }
  return true;
}

}  // namespace

std::expected<CronExpression, std::string> CronExpression::Parse(std::string_view text) {
  CronExpression cron;
  cron.text_ = text;
  std::vector<std::string_view> fields = Split(text, ' ');
  std::erase(fields, std::string_view());
  if (fields.size() == 5) fields.insert(fields.begin(), "0");
  if (fields.size() != 6) return std::unexpected(fmt::format("\"{}\" does not have 5 or 6 fields", text));
  if (!ReadField(fields[0], 0, 59, cron.seconds_) || !ReadField(fields[1], 0, 59, cron.minutes_) ||
      !ReadField(fields[2], 0, 23, cron.hours_) || !ReadField(fields[3], 1, 31, cron.days_) ||
      !ReadField(fields[4], 1, 12, cron.months_, monthNames) ||
      !ReadField(fields[5], 0, 7, cron.weekdays_, dayNames))
    return std::unexpected(fmt::format("\"{}\" is no schedule", text));
  if (cron.weekdays_[7]) cron.weekdays_.set(0);
  cron.anyDay_ = fields[3].starts_with('*') || fields[3] == "?";
  cron.anyWeekday_ = fields[5].starts_with('*') || fields[5] == "?";
  return cron;
}

bool CronExpression::HasDay(std::chrono::sys_days day) const {
  const std::chrono::year_month_day date(day);
  if (!months_[static_cast<unsigned>(date.month())]) return false;
  const bool dayFits = days_[static_cast<unsigned>(date.day())];
  const bool weekdayFits = weekdays_[std::chrono::weekday(day).c_encoding()];
  return anyDay_ || anyWeekday_ ? dayFits && weekdayFits : dayFits || weekdayFits;
}

std::optional<DateTime> CronExpression::GetNextOccurrence(DateTime after) const {
  using namespace std::chrono;
  const auto from = floor<seconds>(after) + seconds(1);
  const auto today = floor<days>(from);
  // The 29th of February on a given weekday comes back within 40 years.
  for (auto day = today; day < today + days(41 * 366); day += days(1)) {
    if (!HasDay(day)) continue;
    const auto earliest = day == today ? from - day : seconds(0);
    for (std::size_t hour = 0; hour < 24; ++hour) {
      if (!hours_[hour] || hours(hour + 1) <= earliest) continue;
      for (std::size_t minute = 0; minute < 60; ++minute) {
        if (!minutes_[minute] || hours(hour) + minutes(minute + 1) <= earliest) continue;
        for (std::size_t second = 0; second < 60; ++second) {
          const auto time = hours(hour) + minutes(minute) + seconds(second);
          if (seconds_[second] && time >= earliest) return DateTime(day + time);
        }
      }
    }
  }
  return std::nullopt;
}

}  // namespace Quorvel
