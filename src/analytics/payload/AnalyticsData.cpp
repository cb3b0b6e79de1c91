#include "analytics/payload/AnalyticsData.h"

#include <cmath>

#include "base/Text.h"
#include "core/Assert.h"

namespace Quorvel {
namespace {

template <class T>
std::string TextOfFraction(T value) {
  if (std::isnan(value)) return "NaN";
  if (std::isinf(value)) return value > 0 ? "Infinity" : "-Infinity";
  return fmt::format("{}", value);
}

struct ToText {
  std::string operator()(std::monostate) const { return {}; }
  std::string operator()(bool value) const { return value ? "True" : "False"; }
  std::string operator()(float value) const { return TextOfFraction(value); }
  std::string operator()(double value) const { return TextOfFraction(value); }
  std::string operator()(Decimal value) const { return value.ToString(); }
  std::string operator()(const std::string& value) const { return value; }
  std::string operator()(const AnalyticsMember& value) const {
    return Assertions::TextOfEnum(*value.Type, value.Value);
  }
  template <std::integral T>
  std::string operator()(T value) const {
    return fmt::format("{}", value);
  }
};

void CheckPrefix(const std::string& prefix) { Assert::IsFalse(IsBlank(prefix), "the prefix is blank"); }

std::string Indexed(const std::string& prefix, std::size_t index) {
  return fmt::format("{}.[{}]", prefix, index);
}

void Flatten(AnalyticsData& data, const Json& json, const std::string& prefix) {
  if (json.IsObject()) {
    for (const JsonMember& member : json.Members()) Flatten(data, member.Value, prefix + "." + member.Key);
  } else if (json.IsList()) {
    for (std::size_t i = 0; i < json.Size(); ++i) Flatten(data, json.Items()[i], Indexed(prefix, i));
  } else {
    data.DataDict[prefix] = AnalyticsData::TextOfJson(json);
  }
}

}  // namespace

std::string TextOf(const AnalyticsValue& value) { return std::visit(ToText(), value); }

std::string AnalyticsData::TextOfJson(const Json& json) {
  if (json.IsNull()) return {};
  if (json.IsText()) return json.Text();
  if (json.IsBool()) return TextOf(AnalyticsValue(json.Bool()));
  if (json.IsNumber() && !json.IsInt()) return TextOf(AnalyticsValue(json.Double()));
  return json.Write(2);
}

void AnalyticsData::ReportOtherType(const std::string& key) {
  Assert::IsTrue(false, [&] { return fmt::format("\"{}\" holds a value of another type", key); });
}

void AnalyticsData::ExtendDataBy(const AnalyticsData& record) {
  const auto entries = record.DataDict;  // a record may extend itself
  for (const auto& [key, value] : entries) DataDict[key] = value;
}

void AnalyticsData::AddAnalyticsData(const AnalyticsData& record, const std::string& prefix) {
  CheckPrefix(prefix);
  const auto entries = record.DataDict;
  for (const auto& [key, value] : entries) DataDict[prefix + "." + key] = value;
}

void AnalyticsData::AddAnalyticsData(std::span<const std::shared_ptr<const AnalyticsData>> records,
                                     const std::string& prefix) {
  Assert::IsFalse(records.empty(), "there are no records to add");
  CheckPrefix(prefix);
  for (std::size_t i = 0; i < records.size(); ++i) {
    Assert::IsNotNull(records[i]);
    if (records[i]) AddAnalyticsData(*records[i], Indexed(prefix, i));
  }
}

void AnalyticsData::AddAnalyticsData(const OrderedMap<std::string, std::string>& texts,
                                     const std::string& prefix) {
  CheckPrefix(prefix);
  for (const auto& [key, text] : texts) DataDict[prefix + "." + key] = text;
}

void AnalyticsData::AddAnalyticsData(const Json* json, const std::string& prefix) {
  CheckPrefix(prefix);
  if (json) {
    Flatten(*this, *json, prefix);
  } else {
    DataDict[prefix] = std::monostate();
  }
}

void AnalyticsData::RemoveAnalyticsData(const std::string& prefix) {
  CheckPrefix(prefix);
  OrderedMap<std::string, AnalyticsValue> kept;
  for (const auto& [key, value] : DataDict) {
    if (!key.starts_with(prefix + ".")) kept[key] = value;
  }
  DataDict = std::move(kept);
}

}  // namespace Quorvel
