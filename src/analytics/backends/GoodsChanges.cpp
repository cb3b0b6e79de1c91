#include "analytics/backends/GoodsChanges.h"

#include "analytics/records/GameRecords.h"
#include "base/Types.h"
#include "core/extension/StringExtensions.h"
#include "core/types/GoodTypes.h"
#include "model/GameTypes.h"

namespace Quorvel {

std::vector<GoodsChange> ChangesOf(const AnalyticsItemReceivedData& record) {
  std::vector<GoodsChange> changes;
  for (const auto& [name, value] : Types::FindEnum(typeid(GoodTypes))->Members) {
    const std::string key = Extension::ToCamelCase(name);
    const int debits = record.Get<std::int32_t>(key + "Debit").value_or(0);
    const int credits = record.Get<std::int32_t>(key + "Credit").value_or(0);
    if (debits != 0 || credits != 0) changes.push_back({std::string(name), false, debits, credits});
  }
  const auto addImmediate = [&](const std::type_info& type, std::string_view prefix) {
    for (const auto& [name, value] : Types::FindEnum(type)->Members) {
      const std::string resource = fmt::format("{}{}", prefix, name);
      if (record.Get<bool>(Extension::ToCamelCase(resource)) == true) changes.push_back({resource, true});
    }
  };
  addImmediate(typeid(ImmediateGoodTypes), "");
  addImmediate(typeid(Booster), "booster");
  return changes;
}

}  // namespace Quorvel
