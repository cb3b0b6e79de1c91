/*
 * Builds the Avro schema of a C++ type as JSON. Describe sorts a type into plain, optional, list,
 * map or named. Named handles enums, UUIDs and records; for a record, FieldsOf walks a
 * default-made one with a Fields visitor, which calls Describe again for each field. All these
 * calls share one SchemaWriter, whose told_ remembers the names that are already described.
 */
#pragma once

#include <set>

#include "sdk/analytics/AvroJson.h"
#include "sdk/analytics/records/GameTask.h"

namespace kl::analytics::event {

// Of the choices that have no macro, as the game uses them, too.
constexpr std::string_view SchemaNameOf(Action) { return "Action"; }
constexpr std::string_view SchemaNameOf(IdType) { return "IdType"; }
constexpr std::string_view SchemaNameOf(TaskType) { return "TaskType"; }
constexpr std::string_view SchemaNameOf(GameTaskTimeline) { return "GameTaskTimeline"; }

// Describes types as Avro does. One with a name is told in full where it first occurs, later by that name.
class SchemaWriter {
 public:
  using Json = Quorvel::Json;

  template <class T>
  Json Describe() {
    // Plain types go first, because std::string also has front() and would else be taken for an
    // array.
    if constexpr (constexpr std::string_view plain = PlainName<T>(); !plain.empty()) {
      return Json(plain);
    } else if constexpr (requires(T maybe) { maybe.has_value(); }) {
      Json branches = Json::MakeList();
      // The order is part of the format: Reader takes branch 0 as empty and branch 1 as the value.
      // With null first, an optional field can also default to null.
      branches.Add(Json("null"));
      branches.Add(Describe<typename T::value_type>());
      return branches;
    } else if constexpr (requires(T list) { list.front(); }) {
      return Container("array", "items", Describe<typename T::value_type>());
    } else if constexpr (requires(T map) { map.begin()->second; }) {
      return Container("map", "values", Describe<std::remove_cvref_t<decltype(T().begin()->second)>>());
    } else {
      return Named<T>();
    }
  }

 private:
  struct Fields {
    SchemaWriter& Writer;
    std::vector<Json> All;

    template <class T>
    void operator()(std::string_view name, const T&) {
      Json field = Json::MakeObject();
      field.Set("name", Json(name));
      field.Set("type", Writer.Describe<T>());
      if constexpr (requires(T maybe) { maybe.has_value(); }) field.Set("default", Json());
      All.push_back(std::move(field));
    }
    // Of the latest field.
    void SetDefault(NoDefault) { All.back().Remove("default"); }
    // Goes through Readable so that a choice is told by its symbol and not by its number. A field
    // must have been visited before, since All.back() needs one.
    void SetDefault(const auto& value) { All.back().Set("default", Kelvora::Avro::Readable(value)); }
    template <class T>
    void SetDefault(const SchemaDefault<T>& given) {
      SetDefault(given.Value);
    }
  };

  template <class T>
  static constexpr std::string_view PlainName() {
    if (std::is_same_v<T, Nothing>) return "null";
    if (std::is_same_v<T, bool>) return "boolean";
    if (std::is_same_v<T, std::int32_t>) return "int";
    if (std::is_same_v<T, std::int64_t>) return "long";
    if (std::is_same_v<T, float>) return "float";
    if (std::is_same_v<T, double>) return "double";
    if (std::is_same_v<T, std::string>) return "string";
    if (std::is_same_v<T, Bytes>) return "bytes";
    return {};
  }
  template <class T>
  static constexpr std::string_view TypeName() {
    if constexpr (std::is_enum_v<T>) {
      return SchemaNameOf(T{});
    } else if constexpr (std::is_base_of_v<UUID, T>) {
      return std::is_same_v<T, TestUUID> ? "TestUUID" : "UUID";
    } else if constexpr (std::is_same_v<T, Identifier>) {
      return "Identifier";
    } else {
      return T::SchemaName;
    }
  }
  static Json Container(std::string_view type, std::string_view key, Json content) {
    Json schema = Json::MakeObject();
    schema.Set("type", Json(type));
    schema.Set(key, std::move(content));
    return schema;
  }

  template <class T>
  Json Named() {
    constexpr std::string_view name = TypeName<T>();
    // The name is noted before the fields are described, so that a record which holds its own kind
    // in a list refers to itself by name and doesn't recurse for ever.
    if (!told_.insert(name).second) return Json(name);
    Json schema = Json::MakeObject();
    schema.Set("type", Json(std::is_enum_v<T> ? "enum" : std::is_base_of_v<UUID, T> ? "fixed" : "record"));
    schema.Set("name", Json(name));
    schema.Set("namespace", Json("kl.analytics.event"));
    if constexpr (std::is_enum_v<T>) {
      Json symbols = Json::MakeList();
      // Symbols are collected from 0 up to the first number without one, so the enum's values must
      // follow each other without a gap. A symbol's place in the list is the number that Reader
      // expects for it.
      for (int i = 0; !SymbolOf(static_cast<T>(i)).empty(); ++i)
        symbols.Add(Json(SymbolOf(static_cast<T>(i))));
      schema.Set("symbols", std::move(symbols));
    } else if constexpr (std::is_base_of_v<UUID, T>) {
      schema.Set("size", Json(static_cast<int>(T{}.Bytes.size())));
    } else {
      schema.Set("fields", FieldsOf(T{}));
    }
    // A type that is none of these three and has no SchemaId gets no subject. The event RoundEnd
    // gets AnalyticsEvent.RoundEnd-value.
    if constexpr (std::is_same_v<T, Message> || std::is_same_v<T, MessageBox> ||
                  std::is_same_v<T, VersionInfo>) {
      schema.Set("subject", Json(fmt::format("AnalyticsEventContainer.{}-value", name)));
    } else if constexpr (requires { T::SchemaId; }) {
      schema.Set("subject", Json(fmt::format("AnalyticsEvent.{}-value", name)));
    }
    if constexpr (IsSdkInternal<T>) schema.Set("sdk-internal", Json("true"));
    return schema;
  }
  template <class T>
  Json FieldsOf(const T& record) {
    Fields fields{*this, {}};
    if constexpr (std::is_same_v<T, Identifier>) {
      WalkIdentifier(record, fields);
    } else {
      record.Walk(fields);
    }
    Json list = Json::MakeList();
    for (Json& field : fields.All) list.Add(std::move(field));
    return list;
  }

  // Views are enough, as the names are compile-time constants that outlive the writer.
  std::set<std::string_view> told_;
};

// The Avro schema of a record, a choice or a UUID: with Schema<RoundEnd>().Write() anybody can read what
// Avro::Encode wrote. Made when it is first asked for, which sending never does.
template <class T>
const Quorvel::Json& Schema() {
  // A fresh writer for each T makes each schema complete by itself: nested types are told in full
  // again, even when another schema has them already.
  static const Quorvel::Json schema = SchemaWriter().Describe<T>();
  return schema;
}

}  // namespace kl::analytics::event
