#pragma once

#include <fmt/format.h>

#include <cmath>

#include "base/Json.h"

namespace Quorvel {

// Doubles for people to read, the same in every language: 1234.5 as the text "1,234.5000". Nothing reads them
// back.
//
//   ToJson(report, {.DoubleConverter = CustomDoubleConverter})
inline Json CustomDoubleConverter(double value) {
  if (std::isnan(value)) return "NaN";
  if (std::isinf(value)) return value < 0 ? "-Infinity" : "Infinity";
  std::string text = fmt::format("{:.4f}", value);
  const std::size_t firstDigit = text.starts_with('-');
  for (std::size_t end = text.find('.'); end > firstDigit + 3;) text.insert(end -= 3, ",");
  return text;
}

}  // namespace Quorvel
