/*
 * Turns a value into JSON for people, with the type choosing the branch at compile time. Lists,
 * maps and records call Readable again for what they hold, so one call covers a whole event.
 * AvroAnalytics logs events this way, and SchemaWriter tells the defaults of fields with it.
 */
#pragma once

#include "base/Json.h"
#include "sdk/analytics/records/Record.h"

namespace Kelvora::Avro {

// A record for people to read.
template <class T>
Quorvel::Json Readable(const T& value) {
  using Quorvel::Json;
  // The order of the tests matters: a std::string also has front() and would come out as a list
  // further down.
  if constexpr (std::is_enum_v<T>) {
    return Json(kl::analytics::event::SymbolOf(value));
  } else if constexpr (std::is_arithmetic_v<T> || std::is_same_v<T, std::string>) {
    return Json(value);
  } else if constexpr (std::is_same_v<T, kl::analytics::event::Bytes>) {
    return Json(fmt::format("{} bytes", value.Content.size()));
  } else if constexpr (std::is_base_of_v<UUID, T>) {
    return Json(value.ToString());
  } else if constexpr (std::is_same_v<T, kl::analytics::event::Nothing>) {
    return Json();
  } else if constexpr (requires { value.value(); }) {
    // An empty optional keeps its name in the object, so the log shows that the field exists.
    return value ? Readable(*value) : Json();
  } else if constexpr (requires { value.front(); }) {
    Json list = Json::MakeList();
    for (const auto& item : value) list.Add(Readable(item));
    return list;
  } else {
    Json object = Json::MakeObject();
    const auto set = [&](std::string_view name, const auto& field) { object.Set(name, Readable(field)); };
    if constexpr (std::is_same_v<T, kl::analytics::event::Identifier>) {
      kl::analytics::event::WalkIdentifier(value, set);
    } else if constexpr (requires { value.Walk(set); }) {
      value.Walk(set);
    } else {
      for (const auto& [key, entry] : value) set(key, entry);
    }
    return object;
  }
}

}  // namespace Kelvora::Avro
