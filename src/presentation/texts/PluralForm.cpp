/*
 * Picks a plural form from a language code and a number.
 */
#include "presentation/texts/PluralForm.h"

#include "base/Contains.h"

namespace Quorvel {

std::string_view PluralForm(std::string_view languageCode, int n) {
  const std::string_view language = languageCode.substr(0, languageCode.find('-'));
  if (Contains(std::array{"ja", "ko", "zh"}, language)) return "other";
  if (language != "ru") return n == 1 ? "one" : "other";
  // For "ru", 21 gives "one", 22 "few", 11 and 25 "many". The remainder comes before std::abs,
  // which can't negate the smallest int.
  const int unit = std::abs(n % 10), ten = std::abs(n / 10 % 10);
  if (ten == 1 || unit == 0 || unit > 4) return "many";
  return unit == 1 ? "one" : "few";
}

}  // namespace Quorvel
