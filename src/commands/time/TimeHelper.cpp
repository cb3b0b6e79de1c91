#include "commands/time/TimeHelper.h"

#include "core/extension/StringExtensions.h"
#include "core/services/Localization.h"
#include "engine/Engine.h"

namespace Quorvel::TimeHelper {
namespace {

double baseScale = 1;

// By unit, from days on: several and one, in full words, then both again in short.
constexpr std::string_view terms[4][4]{
    {"time_days", "time_day", "time_days_abb", "time_day_abb"},
    {"time_hours", "time_hour", "time_hours_abb", "time_hour_abb"},
    {"time_minutes", "time_minute", "time_minutes_abb", "time_minute_app"},  // it is spelled so in the texts
    {"time_seconds", "time_second", "time_seconds_abb", "time_second_abb"},
};

}  // namespace

double BaseScale() { return baseScale; }

void SetBaseScale(double scale) {
  baseScale = scale;
  Engine::Current().SetTimeScale(scale);
}

std::string GenerateTimeString(std::string_view preLabel, TimeSpan timeSpan, std::string_view postLabel,
                               const TimeStringStyle& style) {
  if (timeSpan <= TimeSpan::zero()) return "";
  const std::int64_t seconds = std::chrono::duration_cast<std::chrono::seconds>(timeSpan).count();
  const std::array<std::int64_t, 4> parts{seconds / 86400, seconds / 3600 % 24, seconds / 60 % 60,
                                          seconds % 60};
  std::size_t unit = 0;
  if (style.ShowInUnit != TimeUnits::None) {
    unit = static_cast<std::size_t>(style.ShowInUnit) - 1;
  } else {
    while (unit < 3 && parts[unit] == 0) ++unit;
  }
  const std::int64_t number = parts[unit] + (style.AddOne ? 1 : 0);
  const std::string text = Translate(terms[unit][(style.UseFullWords ? 0 : 2) + (number == 1 ? 1 : 0)]);
  // Some of the terms serve other texts too and say themselves where the number stands.
  const std::string amount =
      text.contains("{0}") ? Extension::FormatWith(text, number) : fmt::format("{} {}", number, text);
  return fmt::format("{}{}{}", preLabel, amount, postLabel);
}

}  // namespace Quorvel::TimeHelper
