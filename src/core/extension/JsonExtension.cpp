/*
 * Turns single JSON values into what callers handle directly: a text, a checked scalar or an error
 * code, with an empty optional or an error for what doesn't fit.
 */
#include "core/extension/JsonExtension.h"

namespace Quorvel::Extension {

void Clear(Json& json) {
  if (json.IsObject()) json = Json::MakeObject();
  if (json.IsList()) json = Json::MakeList();
}

// A missing key gives nothing, while a member that is null gives an empty text, so callers can
// tell the two apart.
std::optional<std::string> GetStringValue(const Json& json, std::string_view key) {
  const Json* value = json.Find(key);
  if (!value) return std::nullopt;
  switch (value->GetKind()) {
    case Json::Kind::Null:
      return "";
    case Json::Kind::Bool:
      return value->Bool() ? "True" : "False";
    case Json::Kind::Text:
      return value->Text();
    case Json::Kind::Object:
    case Json::Kind::List:
      return value->Write(2);
    case Json::Kind::Double:
      return fmt::format("{}", value->Double());  // 2, not 2.0
    default:
      return value->Write();
  }
}

std::expected<Json, std::string> GetValueObject(const Json& json) {
  if (json.IsBool() || json.IsNumber() || json.IsText()) return json;
  return std::unexpected(fmt::format("JsonData does not have a value: {}", json.IsObject() ? "Object"
                                                                           : json.IsList() ? "Array"
                                                                                           : "Null"));
}

std::optional<ErrorCodes> GetErrorCode(const Json& json) {
  const Json& code = json["identifier"];
  // The range is tested before the cast: 2147483648 doesn't fit 32 bits and gives nothing instead
  // of turning into another code.
  if (!code.IsInt() || !std::in_range<std::int32_t>(code.Int())) return std::nullopt;
  return static_cast<ErrorCodes>(code.Int());
}

}  // namespace Quorvel::Extension
