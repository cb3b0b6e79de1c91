#pragma once

#include <stdexcept>

#include "base/Json.h"
#include "base/Types.h"
#include "sdk/common/more/StringCase.h"

// Members of enumerations as JSON texts, in the way of writing that a service uses.
namespace Kelvora {

template <class E>
Quorvel::Json WriteEnum(E value, StringCase style) {
  return ToCase(Quorvel::NameOf(value), style);
}

std::int64_t ReadEnum(const Quorvel::EnumInfo& info, const Quorvel::Json& json, StringCase style,
                      bool isStrict);
// None for null. Throws std::invalid_argument for what is no member and, when strict, for another way of
// writing.
template <class E>
std::optional<E> ReadEnum(const Quorvel::Json& json, StringCase style, bool isStrict = false) {
  if (json.IsNull()) return std::nullopt;
  return static_cast<E>(ReadEnum(*Quorvel::Types::FindEnum(typeid(E)), json, style, isStrict));
}

}  // namespace Kelvora
