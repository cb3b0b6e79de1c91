/*
 * Turns C++ types into the descriptions that the type table holds. RECORD and ENUM each expand to
 * a static Entry, whose lambda builds the description and whose constructor hands it to
 * Types::Enter. For a record, DescribeClass supplies name, base and construction, and MakeField
 * adds each field with its offset and its ValueTypeOf. That calls ValueTraits<T>::Describe once
 * per type; containers and pointers add a table of functions working on void*, and a link to the
 * description of their elements.
 */
#pragma once

// What the macros and templates of Types.h are made of. Include Types.h instead.

namespace Quorvel {

// The fallback for types without a specialisation. Any class that reaches it counts as a record,
// even one that was never entered in the type table.
template <class T>
struct ValueTraits {  // numbers, enumerations and records
  static ValueType Describe() {
    // Size has 16 bits, so a record of 70000 bytes reads 65535 instead of wrapping around to 4464.
    ValueType type{.Size = static_cast<std::uint16_t>(std::min<std::size_t>(sizeof(T), 65535)),
                   .Cpp = &typeid(T)};
    if constexpr (std::is_same_v<T, bool>) {
      type.Kind = ValueKind::Bool;
    } else if constexpr (std::is_integral_v<T>) {
      type.Kind = ValueKind::Int;
      type.Signed = std::is_signed_v<T>;
    } else if constexpr (std::is_floating_point_v<T>) {
      type.Kind = ValueKind::Float;
    } else if constexpr (std::is_enum_v<T>) {
      type.Kind = ValueKind::Enum;
      type.Signed = std::is_signed_v<std::underlying_type_t<T>>;
    } else {
      static_assert(std::is_class_v<T>, "specialise ValueTraits for this field type");
      type.Kind = ValueKind::Record;
    }
    return type;
  }
};

template <>
struct ValueTraits<std::string> {
  static ValueType Describe() { return {.Kind = ValueKind::Text, .Cpp = &typeid(std::string)}; }
};
template <>
struct ValueTraits<Json> {
  static ValueType Describe() { return {.Kind = ValueKind::Json, .Cpp = &typeid(Json)}; }
};

template <class T>
struct ValueTraits<std::optional<T>> {
  static ValueType Describe() {
    // Static, because the description keeps a pointer to it. Emplace replaces a present value with
    // a fresh default one, so nothing of the old value survives.
    static constexpr OptionalAccess access{
        [](const void* value) -> const void* {
          const auto& optional = *static_cast<const std::optional<T>*>(value);
          return optional ? &*optional : nullptr;
        },
        [](void* value) -> void* { return &static_cast<std::optional<T>*>(value)->emplace(); },
        [](void* value) { static_cast<std::optional<T>*>(value)->reset(); }};
    ValueType type{
        .Kind = ValueKind::Optional, .Cpp = &typeid(std::optional<T>), .Element = &ValueTypeOf<T>()};
    // Kind tells readers which member of the union is set, so the two must be changed together.
    type.Optional = &access;
    return type;
  }
};

template <class T>
struct ValueTraits<std::vector<T>> {
  static_assert(!std::is_same_v<T, bool>, "lists of bool have no addressable items: use std::uint8_t");
  static ValueType Describe() {
    using List = std::vector<T>;
    // Nothing is checked here: the index must be below Size, and RemoveLast needs an item. Append
    // may move the whole list, after which addresses from At or from an earlier Append are void.
    static constexpr ListAccess access{
        [](const void* list) { return static_cast<const List*>(list)->size(); },
        [](const void* list, std::size_t i) -> const void* { return &(*static_cast<const List*>(list))[i]; },
        [](void* list) { static_cast<List*>(list)->clear(); },
        [](void* list) -> void* { return &static_cast<List*>(list)->emplace_back(); },
        [](void* list) { static_cast<List*>(list)->pop_back(); }};
    ValueType type{.Kind = ValueKind::List, .Cpp = &typeid(List), .Element = &ValueTypeOf<T>()};
    type.List = &access;
    return type;
  }
};

template <class Map, class K, class V>
struct MapTraits {
  static ValueType Describe() {
    // Insert fills a key of its own before touching the map, so a refused key leaves no trace.
    // With the standard maps, a key that is already there yields its present value, not a fresh
    // one.
    static constexpr MapAccess access{
        [](void* map) { static_cast<Map*>(map)->clear(); },
        [](void* map, const std::function<bool(void*)>& fillKey) -> void* {
          K key{};
          return fillKey(&key) ? &(*static_cast<Map*>(map))[key] : nullptr;
        },
        [](const void* map, const std::function<void(const void*, const void*)>& visit) {
          for (const auto& [key, value] : *static_cast<const Map*>(map)) visit(&key, &value);
        }};
    ValueType type{
        .Kind = ValueKind::Map, .Cpp = &typeid(Map), .Element = &ValueTypeOf<V>(), .Key = &ValueTypeOf<K>()};
    type.Map = &access;
    return type;
  }
};
template <class K, class V>
struct ValueTraits<OrderedMap<K, V>> : MapTraits<OrderedMap<K, V>, K, V> {};
// Matches the default comparison alone. A map with another one is a different type and would fall
// to the record case above, so it needs its own specialisation.
template <class K, class V>
struct ValueTraits<std::map<K, V>> : MapTraits<std::map<K, V>, K, V> {};
template <class K, class V>
struct ValueTraits<std::unordered_map<K, V>> : MapTraits<std::unordered_map<K, V>, K, V> {};

template <class Pointer, class T>
struct PointerTraits {
  static ValueType Describe() {
    // For polymorphic classes, Get returns the start of the most derived object, matching the
    // runtimeType it reports; an empty pointer leaves runtimeType untouched. Adopt goes the other
    // way and needs the address of the T part: if T lies 16 bytes into the object, the start plus
    // 16, as ClassInfo::CastTo computes it. The object is later deleted as a T, so a derived one
    // needs a virtual destructor in T.
    static constexpr PointerAccess access{
        [](const void* pointer, const std::type_info*& runtimeType) -> const void* {
          const T* object = static_cast<const Pointer*>(pointer)->get();
          if (!object) return nullptr;
          runtimeType = &typeid(*object);
          if constexpr (std::is_polymorphic_v<T>) return dynamic_cast<const void*>(object);
          return object;
        },
        [](void* pointer, void* object) { static_cast<Pointer*>(pointer)->reset(static_cast<T*>(object)); }};
    // Describing T does not look into its fields, so a record may hold pointers to its own type
    // without endless recursion.
    ValueType type{.Kind = ValueKind::Pointer, .Cpp = &typeid(Pointer), .Element = &ValueTypeOf<T>()};
    type.Pointer = &access;
    return type;
  }
};
template <class T>
struct ValueTraits<std::shared_ptr<T>> : PointerTraits<std::shared_ptr<T>, T> {};
template <class T>
struct ValueTraits<std::unique_ptr<T>> : PointerTraits<std::unique_ptr<T>, T> {};

// Options behind a field in parentheses: (field, As("name"), MayBeUnbound).
struct As {
  // The view ends up in the type table, so it must refer to text that outlives it, such as a
  // literal.
  std::string_view Name;
  void operator()(FieldInfo& field) const { field.JsonName = Name; }
};
inline constexpr auto MayBeUnbound = [](FieldInfo& field) { field.MayBeUnbound = true; };

template <class T, class... Options>
FieldInfo MakeField(std::string_view name, std::size_t offset, const Options&... options) {
  std::string_view jsonName = name;
  while (jsonName.ends_with('_')) jsonName.remove_suffix(1);
  // A field `cost_` gets the JsonName "cost". The options run afterwards, so As("draw") replaces
  // that.
  FieldInfo field{.Name = name, .JsonName = jsonName, .Offset = offset, .Type = &ValueTypeOf<T>()};
  (options(field), ...);
  return field;
}

template <class Self, class Base>
ClassInfo DescribeClass(std::string_view name) {
  ClassInfo info;
  // "Deck::Card" becomes "Card". Without a colon rfind gives npos, and npos + 1 is 0, which keeps
  // the whole name.
  info.Name = name.substr(name.rfind(':') + 1);
  info.Type = &typeid(Self);
  if constexpr (!std::is_void_v<Base>) {
    static_assert(std::is_base_of_v<Base, Self>);
    info.Base = &typeid(Base);
    // Must not be 0: casting a null pointer gives null again and would hide the offset. With Base
    // 16 bytes into Self, the cast gives 0x10010 and the offset 16.
    constexpr std::uintptr_t somewhere = 0x10000;
    info.BaseOffset = static_cast<std::ptrdiff_t>(
        reinterpret_cast<std::uintptr_t>(static_cast<Base*>(reinterpret_cast<Self*>(somewhere))) - somewhere);
  }
  if constexpr (std::is_default_constructible_v<Self> && !std::is_abstract_v<Self>) {
    // Create and Destroy are set together or not at all. Destroy needs the very address of the
    // Self object, not that of a base.
    info.Create = [] { return static_cast<void*>(new Self()); };
    info.Destroy = [](void* object) { delete static_cast<Self*>(object); };
  }
  return info;
}

template <class Self>
struct Entry {  // one per translation unit and type, made before main()
  explicit Entry(ClassInfo info) { Types::Enter(std::move(info)); }
  explicit Entry(EnumInfo info) { Types::Enter(std::move(info)); }
};

}  // namespace Quorvel

// Chooses by shape: a bare name goes to QV_FIELD_0, while a field in parentheses goes to
// QV_FIELD_1, which lets QV_FIELD_WITH take the parentheses as its argument list.
#define QV_FIELD(field) QV_JOIN(QV_FIELD_, QV_IN_PARENS(field))(field)
// Relies on the alias Self that RECORD_OF declares. The trailing comma separates the entries of
// the initialiser list.
#define QV_FIELD_0(field) ::Quorvel::MakeField<decltype(Self::field)>(#field, offsetof(Self, field)),
#define QV_FIELD_1(options) QV_FIELD_WITH options
#define QV_FIELD_WITH(field, ...) \
  ::Quorvel::MakeField<decltype(Self::field)>(#field, offsetof(Self, field), __VA_ARGS__),

// __COUNTER__ gives each entry its own variable name, so one file can hold many. The using
// directive lets options such as As be written without a namespace.
#define RECORD_OF(Type, BaseType, ...)                                           \
  static const ::Quorvel::Entry<Type> QV_JOIN(entry, __COUNTER__){[] {           \
    using namespace ::Quorvel;                                                   \
    using Self [[maybe_unused]] = Type;                                          \
    ::Quorvel::ClassInfo info = ::Quorvel::DescribeClass<Type, BaseType>(#Type); \
    info.Fields = {FOR_EACH(QV_FIELD, __VA_ARGS__)};                             \
    return info;                                                                 \
  }()};
#define RECORD(Type, ...) RECORD_OF(Type, void, __VA_ARGS__)

// Qualified by Self, so that scoped and plain enumerations both work.
#define QV_ENUM_MEMBER(member) {#member, static_cast<std::int64_t>(Self::member)},
#define ENUM(Type, ...)                                                                       \
  static const ::Quorvel::Entry<Type> QV_JOIN(entry, __COUNTER__){[] {                        \
    using Self = Type;                                                                        \
    std::string_view name = #Type;                                                            \
    name = name.substr(name.rfind(':') + 1);                                                  \
    return ::Quorvel::EnumInfo{name, &typeid(Type), {FOR_EACH(QV_ENUM_MEMBER, __VA_ARGS__)}}; \
  }()};
