#pragma once

#include <cstddef>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "base/Json.h"
#include "base/Macros.h"
#include "base/OrderedMap.h"

// The one type table. Each class, record and enumeration enters its name, fields and callable methods once,
// in its .cpp. JSON documents, object templates, animation clips, buttons and the debug menu all work from
// that table.
//
//   RECORD(Cost, levelEntry, wildcard, (cardDraw, As("draw")))     plain data with public fields
//   RECORD_OF(ValueCard, Card, FixedValues)                        the same with a base record
//   ENUM(Suit, Club, Diamond, Heart, Spade)
//
// A field's type is described by ValueTypeOf<T>(); ValueTraits<T> can be specialised for further types.
namespace Quorvel {

class Reading;
struct JsonRules;
struct ValueType;

enum class ValueKind : std::uint8_t {
  Bool,
  Int,
  Float,
  Text,
  Enum,
  Record,
  Json,
  Optional,
  List,
  Map,
  Pointer,
  Reference,
  Custom
};

// How the walker gets at the contents of each kind of container.
struct OptionalAccess {
  const void* (*Get)(const void*);  // none when absent
  void* (*Emplace)(void*);
  void (*Reset)(void*);
};
struct ListAccess {
  std::size_t (*Size)(const void*);
  const void* (*At)(const void*, std::size_t);
  void (*Clear)(void*);
  void* (*Append)(void*);
  void (*RemoveLast)(void*);
};
struct MapAccess {
  void (*Clear)(void*);
  void* (*Insert)(void*, const std::function<bool(void* key)>& fillKey);  // none when the key was refused
  void (*Walk)(const void*, const std::function<void(const void* key, const void* value)>&);
};
struct PointerAccess {  // shared or unique pointers to records, which may be of a derived class
  const void* (*Get)(const void* pointer, const std::type_info*& runtimeType);  // the whole object, or none
  void (*Adopt)(void* pointer, void* object);  // takes over an Element object
};
struct ReferenceAccess {  // handles of engine objects, bound by whoever made the objects
  bool (*Bind)(void* handle, void* engineObject);  // false when the object is of another class
  void* (*Target)(const void* handle);
};
struct CustomAccess {
  bool (*Read)(void* value, const Json& json, Reading& reading);
  Json (*Write)(const void* value, const JsonRules& rules);
  void (*Copy)(void* to, const void* from) = nullptr;  // for values that JSON does not hold whole
};

struct ValueType {
  ValueKind Kind = ValueKind::Custom;
  bool Signed = false;
  std::uint16_t Size = 0;
  const std::type_info* Cpp = nullptr;  // finds the class or enumeration in the table
  const ValueType* Element = nullptr;
  const ValueType* Key = nullptr;
  union {
    const void* None = nullptr;
    const OptionalAccess* Optional;
    const ListAccess* List;
    const MapAccess* Map;
    const PointerAccess* Pointer;
    const ReferenceAccess* Reference;
    const CustomAccess* Custom;
  };
};

template <class T>
struct ValueTraits;
template <class T>
const ValueType& ValueTypeOf() {
  static const ValueType type = ValueTraits<std::remove_cv_t<T>>::Describe();
  return type;
}

struct FieldInfo {
  std::string_view Name;      // as in the code
  std::string_view JsonName;  // the same without trailing underscores, unless As(...) says otherwise
  std::size_t Offset = 0;
  const ValueType* Type = nullptr;
  bool MayBeUnbound = false;  // a template may leave this reference empty
  void* In(void* object) const { return static_cast<std::byte*>(object) + Offset; }
  const void* In(const void* object) const { return static_cast<const std::byte*>(object) + Offset; }
};

// A method that clips, buttons and documents call by name, with one argument or none.
struct MethodInfo {
  std::string_view Name;
  const ValueType* Argument = nullptr;
  void (*Call)(void* object, const Json& argument) = nullptr;
};

struct ClassInfo {
  std::string_view Name;  // without namespace
  const std::type_info* Type = nullptr;
  const std::type_info* Base = nullptr;
  std::ptrdiff_t BaseOffset = 0;
  std::vector<FieldInfo> Fields;  // own ones only
  std::vector<MethodInfo> Methods;
  void* (*Create)() = nullptr;  // none for abstract classes
  void (*Destroy)(void*) = nullptr;
  std::uint32_t Hooks = 0;  // which life-cycle calls a component class overrides

  const ClassInfo* BaseClass() const;
  bool IsA(const std::type_info& type) const;
  // The object seen as the given base class; none when it is no base.
  void* CastTo(const std::type_info& type, void* object) const;
  // Own fields and methods first, then those of the bases. Trailing underscores do not count.
  // `object` moves to the base that has the member.
  const FieldInfo* FindField(std::string_view name, void*& object) const;
  const MethodInfo* FindMethod(std::string_view name, void*& object) const;
  // Base fields first, which is also the order in documents.
  void WalkFields(const void* object,
                  const std::function<void(const FieldInfo& field, const void* value)>& visit) const;
};

struct EnumInfo {
  std::string_view Name;
  const std::type_info* Type = nullptr;
  std::vector<std::pair<std::string_view, std::int64_t>> Members;
  std::optional<std::int64_t> Find(std::string_view name, bool anyCase = false) const;
  std::string_view NameOf(std::int64_t value) const;  // "" for a value without a name
};

namespace Types {
// Filled before main(); reading is safe from any thread afterwards. Types of different namespaces may share
// their short name: then it finds none of them, unless only one fits.
const ClassInfo& Enter(ClassInfo info);
void Enter(EnumInfo info);
const ClassInfo* FindClass(std::string_view name, const std::type_info& base);  // the base itself or below it
const ClassInfo* FindClass(const std::type_info& type);
const EnumInfo* FindEnum(std::string_view name);
const EnumInfo* FindEnum(const std::type_info& type);
std::vector<const ClassInfo*> ClassesBelow(const std::type_info& base);  // by name
}  // namespace Types

template <class E>
  requires std::is_enum_v<E>
std::string_view NameOf(E value) {
  const EnumInfo* info = Types::FindEnum(typeid(E));
  return info ? info->NameOf(static_cast<std::int64_t>(value)) : std::string_view();
}
template <class E>
  requires std::is_enum_v<E>
std::optional<E> EnumFrom(std::string_view name, bool anyCase = false) {
  const EnumInfo* info = Types::FindEnum(typeid(E));
  const auto value = info ? info->Find(name, anyCase) : std::nullopt;
  return value ? std::optional(static_cast<E>(*value)) : std::nullopt;
}

}  // namespace Quorvel

#include "base/TypesDetail.h"
