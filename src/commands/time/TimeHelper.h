#pragma once

#include <string>
#include <string_view>

#include "core/DateTime.h"

// The speed of the whole game, and short durations.
namespace Quorvel::TimeHelper {

// What the debug menu last set the game's speed to; 1 before.
double BaseScale();
void SetBaseScale(double scale);  // also of the engine, at once

enum class TimeUnits { None, Days, Hours, Minutes, Seconds };

// "3 hours" in the player's language: one unit of the span, by default the largest that isn't 0. Hours are
// those beyond whole days, and so on. Nothing for a span that is over.
struct TimeStringStyle {
  bool UseFullWords = false;
  bool AddOne = false;  // counts the unit that has begun
  TimeUnits ShowInUnit = TimeUnits::None;
};
std::string GenerateTimeString(std::string_view preLabel, TimeSpan timeSpan, std::string_view postLabel = {},
                               const TimeStringStyle& style = {});

}  // namespace Quorvel::TimeHelper
