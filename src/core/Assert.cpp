#include "core/Assert.h"

#include "base/Log.h"
#include "base/Types.h"

namespace Quorvel::Assertions {

std::string GetMessage(std::string_view failure) { return fmt::format("Assertion failure. {}", failure); }

std::string GetMessage(std::string_view failure, std::string_view expected) {
  return fmt::format("{}\nExpected: {}", GetMessage(failure), expected);
}

std::string BooleanFailureMessage(bool expected) {
  return GetMessage("Value was " + TextOf(!expected), TextOf(expected));
}

std::string GetEqualityMessage(std::string_view actual, std::string_view expected, bool expectEqual) {
  return GetMessage(fmt::format("Values are {}equal.", expectEqual ? "not " : ""),
                    fmt::format("{} {} {}", actual, expectEqual ? "==" : "!=", expected));
}

std::string NullFailureMessage(bool expectNull) {
  return GetMessage(fmt::format("Value was {}Null", expectNull ? "not " : ""),
                    fmt::format("Value was {}Null", expectNull ? "" : "not "));
}

void Fail(std::string_view failure, const Note& note, int line) {
  std::string text(failure.empty() ? "Assertion has failed\n" : failure);
  if (note.IsGiven()) text = note.ToText() + "\n" + text;
  Log::Write(LogChannel::Assertion, fmt::format("{} at line {}", text, line));
}

std::string TextOfEnum(const std::type_info& type, std::int64_t value) {
  const EnumInfo* info = Types::FindEnum(type);
  const std::string_view name = info ? info->NameOf(value) : std::string_view();
  return name.empty() ? std::to_string(value) : std::string(name);
}

}  // namespace Quorvel::Assertions
