#include "sdk/common/more/DeterministicJsonSerializer.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/Crypto.h"
#include "base/Errors.h"
#include "sdk/common/more/NameOrder.h"

namespace Kelvora {
namespace {

using Quorvel::Json;

// The fewest bytes that keep value and sign, the lowest first; none for 0.
std::string BytesOf(std::int64_t value) {
  std::string bytes;
  for (std::int64_t rest = value; rest != 0 && rest != -1; rest >>= 8) bytes += static_cast<char>(rest);
  const bool isNegative = !bytes.empty() && static_cast<std::uint8_t>(bytes.back()) >= 0x80;
  if (value < 0 ? !isNegative : isNegative) bytes += value < 0 ? '\xff' : '\0';
  return bytes;
}

}  // namespace

DeterministicJsonSerializer::DeterministicJsonSerializer(const Json& json, ThingToDo toDo) : toDo_(toDo) {
  Serialize(json);
}

Json DeterministicJsonSerializer::Read(std::string_view text) {
  auto json = Json::Parse(text);
  if (!json) throw Quorvel::ArgumentError(json.error().ToText(), "json");
  return *std::move(json);
}

void DeterministicJsonSerializer::Emit(std::string_view text, std::string_view bytes) {
  if (toDo_ != ThingToDo::SerializeOnly) hashed_ += bytes;
  if (toDo_ != ThingToDo::HashOnly) text_ += text;
}

void DeterministicJsonSerializer::Serialize(const Json& json) {
  switch (json.GetKind()) {
    case Json::Kind::Object: {
      std::vector<const Quorvel::JsonMember*> members;
      for (const Quorvel::JsonMember& member : json.Members()) members.push_back(&member);
      std::ranges::sort(members, ComesBefore, &Quorvel::JsonMember::Key);
      Emit("{");
      for (const Quorvel::JsonMember* member : members) {
        if (member != members.front()) Emit(",");
        Emit(Json(member->Key).Write());
        Emit(":");
        Serialize(member->Value);
      }
      Emit("}");
      break;
    }
    case Json::Kind::List:
      Emit("[");
      for (const Json& item : json.Items()) {
        if (&item != &json.Items().front()) Emit(",");
        Serialize(item);
      }
      Emit("]");
      break;
    case Json::Kind::Int:
      Emit(fmt::format("{}", json.Int()), BytesOf(json.Int()));
      break;
    case Json::Kind::Double:
      Emit(fmt::format("{}", static_cast<float>(json.Double())), "");
      break;
    default:
      Emit(json.Write());
  }
}

std::string DeterministicJsonSerializer::ToString() const {
  return toDo_ == ThingToDo::HashOnly ? Md5() : text_;
}

std::string DeterministicJsonSerializer::Md5() const {
  if (toDo_ == ThingToDo::SerializeOnly) throw Quorvel::InvalidOperationError("no digest was asked for");
  std::string digits = Quorvel::Crypto::Hex(Quorvel::Crypto::Md5(hashed_));
  for (char& digit : digits) {
    if (digit >= 'a') digit = static_cast<char>(digit - 'a' + 'A');
  }
  return digits;
}

}  // namespace Kelvora
