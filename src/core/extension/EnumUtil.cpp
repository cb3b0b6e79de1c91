#include "core/extension/EnumUtil.h"

#include "base/Text.h"

namespace Quorvel::Extension::Detail {

std::vector<std::int64_t> EnumValues(const std::type_info& type) {
  std::vector<std::int64_t> values;
  if (const EnumInfo* info = Types::FindEnum(type)) {
    for (const auto& [name, value] : info->Members) values.push_back(value);
  }
  std::ranges::stable_sort(values, {}, [](std::int64_t value) { return static_cast<std::uint64_t>(value); });
  return values;
}

std::int64_t ParseEnum(const std::type_info& type, std::string_view text) {
  const EnumInfo* info = Types::FindEnum(type);
  const auto refuse = [&] {
    return std::invalid_argument(fmt::format("\"{}\" is no {}", text, info ? info->Name : type.name()));
  };
  const auto trim = [](std::string_view part) {
    while (!part.empty() && std::isspace(static_cast<unsigned char>(part.front()))) part.remove_prefix(1);
    while (!part.empty() && std::isspace(static_cast<unsigned char>(part.back()))) part.remove_suffix(1);
    return part;
  };
  const std::string_view all = trim(text);
  if (const auto number = ToNumber<std::int64_t>(all)) return *number;
  std::int64_t flags = 0;
  for (std::size_t begin = 0; begin <= all.size();) {
    const std::size_t comma = std::min(all.find(',', begin), all.size());
    const auto value = info ? info->Find(trim(all.substr(begin, comma - begin))) : std::nullopt;
    if (!value) throw refuse();
    flags |= *value;
    begin = comma + 1;
  }
  return flags;
}

}  // namespace Quorvel::Extension::Detail
